#include "battle/map_objects/seats.h"

#include "battle/blocks/motion.h"
#include "battle/ground/queries.h"
#include "battle/hud/messages.h"
#include "battle/level/entries.h"
#include "battle/map_objects/giant_walker.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/match.h"
#include "battle/objects/condition.h"
#include "battle/objects/references.h"
#include "battle/units/aiming.h"
#include "battle/units/camouflage.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/firing.h"
#include "sdk/drawing/gte.h"
#include "sys/game_text.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <cstdlib>

// --- Who sits where ----------------------------------------------------------------------------------

s32 game_carrier_seat_index(Ptr<MapObject> carrier, Ptr<Actor> unit) {
    const auto seat = std::ranges::find(carrier->riders, unit, &Ram<Ptr<Actor>>::get);
    return seat == std::end(carrier->riders) ? -1 : s32(seat - carrier->riders);
}

u32 game_carrier_seats_used(Ptr<MapObject> carrier) {
    const Ram<Ptr<Actor>>* const riders = carrier->riders;
    return u32(std::count_if(riders, riders + carrier->type->seats, [](const auto& rider) { return bool(rider); }));
}

u32 game_carrier_seats_free(Ptr<MapObject> carrier) { return carrier->type->seats - game_carrier_seats_used(carrier); }

namespace {

// The first time that the player boards something, a message says what it is. Two of them need more explanation.
void explain(const MapObject& carrier) {
    const Ptr<LevelEntry> entry = carrier.type->entry;
    if (!entry) return;
    const u32 level = match_settings->level;
    if (level == 24 && carrier.type_number == 78 && !entry->is_announced) message_show(game_text(kMessageOfLevel24));
    const bool has_second_message = level == 20 && carrier.type_number == 14 && !entry->is_announced;
    eng_level_entry_announce(entry, has_second_message);
    if (has_second_message) *next_message = game_text(kMessageOfLevel20);
}

}  // namespace

void game_carrier_seat_take(Ptr<MapObject> carrier, Ptr<Actor> unit, u32 seat) {
    eng_object_refer_to(carrier, unit);
    carrier->riders[seat] = unit;
    ++carrier->rider_count;
    if (match_settings->humans == 1 && unit->controller == kControllerPlayer) explain(*carrier);
    if (seat == 0) {
        carrier->driver = unit;
        unit->state |= kActorDrives;
        carrier->ground_frames = 0;
        if (!carrier->operator_unit) carrier->operator_unit = unit;
    } else if (s32(seat) == carrier->type->operator_seat) {
        carrier->operator_unit = unit;
    }
    carrier->seat_headings[seat] = carrier->type->arcs[seat].rest;
    game_carrier_turn_seats(carrier);
    game_carrier_turn_turret(carrier);
}

void game_carrier_seat_release(CpuState& cpu, Ptr<MapObject> carrier, Ptr<Actor> unit) {
    cpu_enter(cpu);
    const s32 seat = game_carrier_seat_index(carrier, unit);
    const bool drives = carrier->driver == unit, operates = carrier->operator_unit == unit;
    eng_object_refer_less(carrier, unit);
    if (drives) {
        unit->state &= ~kActorDrives;
        carrier->driver = {};
    }
    if (operates) {
        carrier->operator_unit = carrier->driver;
        carrier->state &= ~kMapObjectIsEngaged;
    }
    --carrier->rider_count;
    if (seat >= 0) carrier->riders[u32(seat)] = {};
    eng_holder_end_camouflage(cpu, carrier);
}

static void forget_cargo(MapObject& carrier, u32 place) {
    for (; place + 1 < carrier.cargo_count; ++place) carrier.cargo[place] = carrier.cargo[place + 1];
    carrier.cargo[place] = {};
    --carrier.cargo_count;
}

void game_map_object_forget(Ptr<MapObject> carrier, Ptr<WorldObject> object) {
    const Ptr<Actor> unit = object.as<Actor>();
    if (const s32 seat = game_carrier_seat_index(carrier, unit); seat >= 0) {
        if (carrier->operator_unit == unit) carrier->operator_unit = {};
        if (carrier->driver == unit) carrier->driver = {};
        carrier->riders[u32(seat)] = {};
        return;
    }
    if (const s32 place = game_carrier_cargo_slot(carrier, object.as<Block>()); place >= 0)
        forget_cargo(*carrier, u32(place));
    eng_object_forget_touched(carrier, object);
}

// --- Turning seats and turrets -----------------------------------------------------------------------

s16 game_carrier_shorter_turn(Ptr<MapObject>, s16 angle) {
    if (angle < -4096 || angle > 4095) return 0;
    if (angle >= 2048) return s16(angle - 4096);
    if (angle < -2048) return s16(angle + 4096);
    return angle;
}

bool game_carrier_seat_angle_allowed(Ptr<MapObject> carrier, u16 heading, u16 seat) {
    const SeatArc& arc = carrier->type->arcs[seat];
    const s32 start = arc.start, end = arc.end, angle = heading & 0xFFF;
    if (start == end) return true;
    return start < end ? angle < start || angle > end : angle > end && angle < start;
}

namespace {

s32 seat_turn(const MapObject& carrier) {
    const Ptr<Weapon> weapon = carrier.mounted_weapons[0];
    return weapon ? s16(weapon->type->turn) : s32(carrier.type->turret_turn);
}

bool turn_seat_to(Ptr<MapObject> carrier, u32 seat, s32 heading) {
    if (!game_carrier_seat_angle_allowed(carrier, u16(heading), u16(seat))) return false;
    carrier->seat_headings[seat] = s16(heading);
    return true;
}

// The short way may lead through where the seat cannot turn to.
s32 turn_around_arc(s32 turn, s32 heading, const SeatArc& arc) {
    if (arc.start == arc.end) return turn;
    const s32 to_start = game_carrier_shorter_turn({}, s16(arc.start - heading));
    const s32 to_end = game_carrier_shorter_turn({}, s16(arc.end - heading));
    if (to_start > 0 && to_end > 0 && turn > std::max(to_start, to_end)) return turn - 4096;
    if (to_start < 0 && to_end < 0 && turn < std::min(to_start, to_end)) return turn + 4096;
    return turn;
}

void turn_to_target(Ptr<MapObject> carrier, u32 seat, const Actor& rider) {
    constexpr s32 kNearly = 10;
    s32 wanted = 0;
    if (const Ptr<WorldObject> target = rider.mind.target)
        wanted = sdk_atan2(s16(target->position.x - rider.position.x), s16(target->position.z - rider.position.z));
    const s32 heading = carrier->seat_headings[seat];
    const s32 shortest = game_carrier_shorter_turn({}, s16((wanted & 0xFFF) - ((carrier->heading + heading) & 0xFFF)));
    const s32 turn = turn_around_arc(shortest, heading & 0xFFF, carrier->type->arcs[seat]);
    const s32 most = seat_turn(*carrier);
    turn_seat_to(carrier, seat, heading + std::min(std::max(turn, -most), most));
    carrier->seat_has_aimed = turn < kNearly;
}

// Pressing aim twice brings the turret back to its rest.
void press_rest(MapObject& carrier) {
    constexpr u32 kSoon = 6, kNever = 0x7FFFFFFF;
    const u32 now = match_clock->frames;
    if (now - carrier.last_rest_press < kSoon) {
        carrier.seat_returns = 1;
        carrier.last_rest_press = kNever;
    } else {
        carrier.last_rest_press = now;
    }
}

void turn_by_stick(Ptr<MapObject> carrier, u32 seat, Ptr<Actor> rider) {
    const UnitInput& input = rider->input;
    if (input.pressed & kButtonAim) return press_rest(*carrier);
    if (input.buttons & kButtonLook) return;
    if (!(input.buttons & kButtonAim) && carrier->driver == rider) return;  // the stick steers
    const s32 side = input.pad_x < -126 ? -1 : input.pad_x >= 127 ? 1 : 0;
    if (side == 0) return;
    const bool has_turned =
        turn_seat_to(carrier, seat, carrier->seat_headings[seat] + side * carrier->type->turret_turn);
    if (has_turned && s32(seat) == carrier->type->operator_seat) game_map_object_turning_sound(carrier);
    carrier->seat_returns = 0;
}

void turn_seat(Ptr<MapObject> carrier, u32 seat, Ptr<Actor> rider) {
    if (carrier->kind == kKindGunTurret) carrier->seat_headings[seat] = 0;
    else if (rider->controller == kControllerComputer) turn_to_target(carrier, seat, *rider);
    else turn_by_stick(carrier, seat, rider);
}

// The coprocessor has the carrier's matrix.
void turn_rider(const MapObject& carrier, u32 seat, Actor& rider) {
    const SineCosine& yaw = sine_table[carrier.seat_headings[seat] & 0xFFF];
    const bool stands_firm = carrier.kind == kKindGunTurret;
    const s32 sine = stands_firm ? 0 : s32(yaw.sine), cosine = stands_firm ? 4096 : s32(yaw.cosine);
    const Vector axes[] = {{cosine, 0, -sine}, {0, 4096, 0}, {sine, 0, cosine}};
    for (u32 column = 0; column < 3; ++column) {
        const Vector axis = gte_rotate(axes[column]);
        (&rider.matrix.rows[0].x)[column] = s16(axis.x);
        (&rider.matrix.rows[1].x)[column] = s16(axis.y);
        (&rider.matrix.rows[2].x)[column] = s16(axis.z);
    }
}

template <class Word>
void set_flag(Ram<Word>& word, Word flag, bool is_set) {
    if (is_set) word |= flag;
    else word &= ~flag;
}

// Who drives or works the weapon has no hands free, but on a bike without a weapon.
void show_rider(const MapObject& carrier, Ptr<Actor> rider) {
    const bool has_hands_free = carrier.kind == kKindBike && !carrier.mounted_weapons[0];
    const bool operates = !has_hands_free && carrier.operator_unit == rider;
    const bool drives = !has_hands_free && carrier.driver == rider;
    const Ptr<Weapon> weapon = rider->weapon;
    if (weapon) set_flag<u32>(weapon->object_flags, kObjectIsDrawn, !operates);
    set_flag<u32>(rider->state, kActorShowsUpperBody, !operates && (weapon || !drives));
}

void place_rider(Ptr<MapObject> carrier, u32 seat, Actor& rider) {
    const Point& point = carrier->seat_points[seat];
    rider.position.set(point.x, point.y, point.z);
    rider.position.rest = point.rest;
    if (s32(seat) != carrier->type->operator_seat) return;
    const Vector recoil = gte_rotate({carrier->recoil.x, carrier->recoil.y, carrier->recoil.z});
    rider.position.x += recoil.x;
    rider.position.y += recoil.y;
    rider.position.z += recoil.z;
}

}  // namespace

void game_carrier_turn_seats(Ptr<MapObject> carrier) {
    const MapObjectType& type = *carrier->type;
    gte_load_matrix(kGteRotation, FIELD(carrier, matrix));
    for (u32 seat = 0; seat < std::size(carrier->riders); ++seat) {
        const Ptr<Actor> rider = carrier->riders[seat];
        if (!rider) continue;
        const bool only_drives = s32(seat) != type.operator_seat && carrier->driver == rider;
        if (type.turret_node < 0 || only_drives) {
            rider->matrix = carrier->matrix;
        } else {
            turn_seat(carrier, seat, rider);
            turn_rider(*carrier, seat, *rider);
        }
        show_rider(*carrier, rider);
        place_rider(carrier, seat, *rider);
        rider->heading = u16(sdk_atan2(rider->matrix.rows[0].z, rider->matrix.rows[2].z));
    }
}

namespace {

// The way back never leads through what lies opposite of the rest.
void turn_back(Ptr<MapObject> carrier, u32 seat) {
    constexpr s32 kBehind = 2048;
    const s32 rest = carrier->type->arcs[seat].rest, heading = carrier->seat_headings[seat] & 0xFFF;
    const s32 step = 2 * seat_turn(*carrier);
    if (std::abs(heading - rest) < step) {
        carrier->seat_headings[seat] = s16(rest);
        carrier->seat_returns = 0;
        return;
    }
    const bool turns_up = (rest == kBehind) == (heading <= kBehind);
    carrier->seat_headings[seat] = s16(turns_up ? heading + step : heading - step);
    game_map_object_turning_sound(carrier);
}

// A shot throws the turret back at once, and it slides forward again.
void spring_back(MapObject& carrier) {
    if (carrier.recoil_time <= 0) {
        carrier.recoil_length = 0;
        carrier.recoil.set(0, 0, 0);
        return;
    }
    const s32 time = carrier.recoil_time - 1;
    const s32 length = time >= 11 ? (13 - time) * 27 : time * 8;
    const SineCosine& heading = sine_table[carrier.turret_heading & 0xFFF];
    gte_write_data(kGteIr0, u32(length));
    gte_load_ir(-heading.sine, 0, -heading.cosine);
    gte_execute(kGteScale12);
    const Vector recoil = gte_mac();
    carrier.recoil.set(s16(recoil.x), s16(recoil.y), s16(recoil.z));
    carrier.recoil_length = s16(length);
    carrier.recoil_time = s16(time);
}

}  // namespace

void game_carrier_turn_turret(Ptr<MapObject> carrier) {
    const MapObjectType& type = *carrier->type;
    if (type.turret_node < 0) return;
    const u32 seat = u32(type.operator_seat);
    if (!carrier->operator_unit) carrier->seat_returns = 1;
    if (carrier->seat_returns) turn_back(carrier, seat);
    carrier->turret_heading = carrier->seat_headings[seat];

    gte_load_matrix(kGteRotation, FIELD(carrier, matrix));
    gte_load_translation(carrier->position.x, carrier->position.y, carrier->position.z);
    const Vector pivot = gte_transform(type.pivot);
    carrier->pivot.set(s16(pivot.x), s16(pivot.y), s16(pivot.z));
    spring_back(*carrier);
}

// --- Who works it ------------------------------------------------------------------------------------

void game_carrier_start_work(CpuState& cpu, Ptr<MapObject> carrier, Ptr<Actor> unit) {
    constexpr s16 kFirstWeaponTime = 30;
    cpu_enter(cpu);
    if (carrier->operator_unit != unit) return;
    carrier->first_weapon_time = kFirstWeaponTime;
    carrier->state |= kMapObjectIsEngaged;
    if (carrier->mounted_weapons[0]) carrier->weapon = carrier->mounted_weapons[0];
    map_object_aim(cpu, carrier);
}

void game_carrier_stop_work(Ptr<MapObject> carrier, Ptr<Actor> unit) {
    if (carrier->operator_unit != unit) return;
    carrier->state &= ~kMapObjectIsEngaged;
    const Ptr<Weapon> weapon = carrier->weapon;
    if (weapon && weapon->sound) weapon->sound_fades = 1;
}

bool carrier_pulls_somebody(Ptr<MapObject> carrier) {
    return carrier->pulling_weapon && carrier->pulling_weapon->pulled;
}

namespace {

// True: there is a unit that it can pull in, and nothing else to do.
bool pull_in(CpuState& cpu, const MapObject& tank) {
    constexpr u32 kPulledKind = 32;
    const Ptr<WorldObject> target = tank.driver ? tank.driver->mind.target.get() : Ptr<WorldObject>{};
    if (!target || object_category(cpu, target) != kCategoryUnit) return false;
    if (target.as<Actor>()->type->number != kPulledKind) return false;
    const Ptr<Weapon> weapon = tank.pulling_weapon;
    if (weapon && !weapon->pulled && game_weapon_can_fire(cpu, weapon)) game_weapon_set_pulled(cpu, weapon, target);
    return true;
}

// False: its hands are full, or what it aims at is flat.
bool work_giant(CpuState& cpu, Ptr<GiantWalker> giant) {
    if (game_giant_carried_object(giant)) return false;
    const Ptr<WorldObject> target = giant->driver ? giant->driver->mind.target.get() : Ptr<WorldObject>{};
    if (target && target->object_flags & kObjectIsFlattened) return false;
    const Ptr<Weapon> weapon = giant->pulling_weapon, first = giant->mounted_weapons[0];
    if (weapon && game_weapon_can_fire(cpu, weapon)) weapon->is_triggered = 1;
    if (first && first->reload_left) giant->first_weapon_time = 0;
    return true;
}

bool can_work_weapons(CpuState& cpu, Ptr<MapObject> carrier) {
    constexpr s32 kLeastHeight = 500;
    switch (carrier->type_number) {
        case 9:
        case 10: return eng_ground_height(FIELD(carrier, position)) - carrier->position.y >= kLeastHeight;
        case 26:
        case kBuilderWalkerId: return false;  // their arms strike
        case kPullingTankId: return !pull_in(cpu, *carrier);
        case kGiantWalkerId: return work_giant(cpu, carrier.as<GiantWalker>());
        default: return true;
    }
}

Ptr<Weapon> weapon_in_use(MapObject& carrier) {
    const Ptr<Weapon> first = carrier.mounted_weapons[0], second = carrier.mounted_weapons[1];
    if (carrier.wanted_weapon) return carrier.wanted_weapon == 1 ? first : second;
    if (carrier.first_weapon_time > 0 || !second) {
        --carrier.first_weapon_time;
        return first;
    }
    if (first) first->sound_fades = 1;
    return second;
}

}  // namespace

void game_carrier_work_weapon(CpuState& cpu, Ptr<MapObject> carrier) {
    cpu_enter(cpu);
    if (carrier->state & kMapObjectIsDying) {
        if (carrier->operator_unit) game_carrier_stop_work(carrier, carrier->operator_unit);
        return;
    }
    if (!(carrier->state & kMapObjectIsEngaged) || !can_work_weapons(cpu, carrier)) return;
    const Ptr<Weapon> weapon = weapon_in_use(*carrier);
    carrier->wanted_weapon = 0;
    carrier->weapon = weapon;
    if (weapon && !weapon->is_triggered) eng_holder_work_weapon(cpu, carrier);
}

static bool game_carrier_is_hidden_from(Ptr<MapObject> carrier, Ptr<Actor> seeker, bool ignores_load) {
    const Ptr<Actor> driver = carrier->driver;
    if (seeker && seeker->carrier == carrier) return false;
    if (seeker && driver && driver->owner == seeker->owner.get()) return false;
    if (carrier->cargo_count && !ignores_load) return false;
    return eng_holder_is_hidden_from(carrier, seeker);
}

// --- Blocks in tow -----------------------------------------------------------------------------------

bool game_carrier_take_block(CpuState& cpu, Ptr<MapObject> carrier, Ptr<Block> block) {
    cpu_enter(cpu);
    const u32 count = carrier->cargo_count;
    const u32 room = std::min<u32>(carrier->type->cargo_capacity, std::size(carrier->cargo));
    if (!block || !carrier->driver || count >= room) return false;
    const bool is_free = !(block->flags & (kBlockIsBomb | kBlockDrops)) && !(block->object_flags & kObjectFalls) &&
                         block->base_number == kNoBase && !block->holder;
    if (!is_free) return false;
    game_block_join_tow(cpu, block, carrier);
    if (block->carrier != carrier) return false;
    eng_object_refer_to(carrier, block);
    carrier->cargo[count] = block;
    carrier->cargo_count = u16(count + 1);
    return true;
}

s32 game_carrier_cargo_slot(Ptr<MapObject> carrier, Ptr<Block> block) {
    for (u32 place = 0; place < carrier->cargo_count; ++place)
        if (carrier->cargo[place] == block) return s32(place);
    return -1;
}

void game_carrier_cargo_drop(Ptr<MapObject> carrier) {
    for (u32 place = 0; place < carrier->cargo_count; ++place) {
        eng_object_refer_less(carrier, carrier->cargo[place]);
        game_block_leave_tow(carrier->cargo[place]);
        carrier->cargo[place] = {};
    }
    carrier->cargo_count = 0;
}

static const TranslatedFunctions functions(kGame, {
    {0x800F0C64, translated<game_map_object_forget>},
    {0x800F0CDC, translated<game_carrier_seat_index>},
    {0x800F1480, translated<game_carrier_seat_take>},
    {0x800F1660, translated<game_carrier_seat_release>},
    {0x800F1D58, translated<game_carrier_turn_seats>},
    {0x800F2514, translated<game_carrier_shorter_turn>},
    {0x800F2584, translated<game_carrier_seat_angle_allowed>},
    {0x800F25FC, translated<game_carrier_turn_turret>},
    {0x800F28E4, translated<game_carrier_start_work>},
    {0x800F2948, translated<game_carrier_stop_work>},
    {0x800F2994, translated<game_carrier_work_weapon>},
    {0x800F322C, translated<game_carrier_take_block>},
    {0x800F3330, translated<game_carrier_cargo_slot>},
    {0x800F3374, translated<game_carrier_cargo_drop>},
    {0x800F35A4, translated<game_carrier_seats_used>},
    {0x800F35F0, translated<game_carrier_is_hidden_from>},
    {0x800F36DC, translated<game_carrier_seats_free>},
});
