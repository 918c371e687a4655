/*
 * Decides which kinds of map objects a battle needs and fills one record for each, in two passes.
 * The build step gathers the ids, sets the pointers in map_object_types and reads the numbers that
 * come from the disc. The measuring step comes later and adds what the model's nodes tell: seats,
 * turret, wheels, boxes and contact points. It relies on the number, steering limit and node
 * defaults of the first pass, and passes over a type until is_loaded has been set in between. An
 * id that the battle does not need has a null pointer in the shared table.
 */
#include "battle/map_objects/types.h"

#include "battle/blocks/contents.h"
#include "battle/level/entries.h"
#include "battle/level/map.h"
#include "battle/level/tables.h"
#include "battle/map_objects/aircraft.h"
#include "battle/models/models.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/maths.h"
#include "sdk/text.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_effects.h"
#include "sys/textures.h"

#include <algorithm>
#include <cstdlib>

// Valid ids run from 0 to 83. The outline table further down has one entry per id as well, so both
// must change together.
constexpr u32 kMapObjectIds = 84;
constexpr Ptr<Ram<u16>> map_object_type_count{0x801173A8};                   // records in the heap
constexpr Ptr<Ram<Ptr<MapObjectType>>> map_object_type_records{0x80118080};  // first record in the heap

// Null has two meanings here: the id is out of range, or this battle has no record for it. Callers
// have to test the result.
Ptr<MapObjectType> game_map_object_type(u16 id) {
    return id < kMapObjectIds ? map_object_types[id] : Ptr<MapObjectType>{};
}

// --- Which ones the battle needs ---------------------------------------------------------------------

namespace {

// Keeps ids in the order they were first added, each once. The place in this list becomes the
// place of the record in the heap.
class IdList {
    std::vector<u16> ids_;

public:
    void add(u32 id) {
        // The build step indexes map_object_types with these ids unchecked, so an id of 84 or more
        // has to be stopped here.
        if (id >= kMapObjectIds) log_printf("map objects: there is no kind %u\n", id);
        else if (std::ranges::find(ids_, u16(id)) == ids_.end()) ids_.push_back(u16(id));
    }
    const std::vector<u16>& get() const { return ids_; }
};

// Some levels make map objects that neither toys nor map name.
void add_ids_of_level(IdList& ids) {
    // A level that is not listed adds nothing. Where two calls are joined by a comma, both run.
    switch (match_settings->level) {
        case kLevelOfGuard: return ids.add(kPullingTankId);
        case kLevelOfBuilder: return ids.add(kBuilderTurretId), ids.add(kBuilderWalkerId);
        case kLevelOfGate: return ids.add(kDomeId);
        case kLevelOfGiant: return ids.add(kGiantWalkerId);
    }
}

// Merges three sources: the toys in the level's slots, the level's own extras and the spawns on
// the map. An id found in several of them still gets one record.
std::vector<u16> needed_ids() {
    IdList ids;
    for (u32 slot = kLevelSlots; slot-- > 0;) {
        // A slot may be empty, and toys of other categories carry a value that is not a map object
        // id.
        const Ptr<LevelEntry> toy = level_slots[slot];
        if (toy && toy->category == kEntryMapObject) ids.add(u16(toy->value));
    }
    add_ids_of_level(ids);
    // The test comes before the decrement: a count of 3 visits 2, 1 and 0, and a count of 0 visits
    // nothing.
    for (u32 spawn = u16(*map_object_spawn_count); spawn-- > 0;) ids.add((*map_object_spawns)[spawn].id);
    return ids.get();
}

}  // namespace

void game_map_object_types_build(Ptr<MapObjectTable> table) {
    // Ids that are not needed this time must not keep the pointers of an earlier call.
    for (u32 id = 0; id < kMapObjectIds; ++id) map_object_types[id] = {};
    const std::vector<u16> ids = needed_ids();
    u32 count = u32(ids.size());
    const Ptr<MapObjectType> types = level_table<MapObjectType>(count, "kinds of map objects");
    *map_object_type_records = types;
    *map_object_type_count = u16(count);
    // The fill counts words of four bytes. Zeroing matters because the readers skip fields that do
    // not apply, such as track_steering without thrust, the arcs of seats that turn freely, or the
    // rotor of types without one.
    sys_fill32({types.address}, 0, count * sizeof(MapObjectType) / 4);
    // Pointers come before the reading, since game_map_object_type_read finds its record through
    // this table and returns at once if there is none.
    for (u32 i = 0; i < count; ++i) map_object_types[ids[i]] = types + i;
    for (u32 i = 0; i < count; ++i) game_map_object_type_read(ids[i], FIELD(table, types) + ids[i]);
}

// --- Engines -----------------------------------------------------------------------------------------

namespace {

constexpr auto engine_sound_cases = case_table<kGame, 0x800C45F8, 12>;  // by kind - 1

// A sound of -1 means that the kind has no engine sound; the pitches and volumes then have no use.
struct EngineSound {  // pitch and volume: standing and at top speed
    s16 pitches[2], volumes[2], sound;
};

EngineSound propeller_sound(s32 id) {
    switch (id) {
        case 8: return {{900, 1200}, {1024, 3000}, 0};
        case 10: return {{900, 1200}, {500, 1500}, 5};
        case 74: return {{900, 1200}, {1024, 2048}, 0};
        default: return {{900, 1200}, {1024, 3000}, 4};
    }
}

// The case comes from the kind, and some cases then tell single ids apart. The numbers are pairs
// for standing and top speed, so {0, 2700} is silent at rest.
EngineSound engine_sound(u32 sound_case, s32 id) {
    switch (sound_case) {
        case 0x800F4F20_case: return {{1024, 1300}, {0, 2700}, 11};
        case 0x800F4F48_case:
            if (id == kTrampolineId) return {{1024, 1200}, {1024, 3000}, 17};
            // The cast is needed because a value chosen at run time is an int, which braces refuse
            // to narrow to s16.
            return {{1024, 1200}, {1024, 4096}, s16(id == 29 ? 16 : 2)};
        case 0x800F4F9C_case:
            if (id == 1) return {{1024, 1200}, {0, 2048}, 1};
            return {{1024, 1400}, {1024, 4096}, 6};
        case 0x800F4FEC_case: return {{1024, 1300}, {0, 4096}, 3};
        case 0x800F5008_case: return propeller_sound(id);
        case 0x800F5084_case: return {{1024, 1024}, {512, 512}, 8};
        case 0x800F50A0_case: return {{1024, 1024}, {1024, 1024}, 21};
        case 0x800F50B8_case:
            if (id == kDrifterId) return {{1024, 1200}, {2000, 4096}, 15};
            return {{1024, 1200}, {2048, 4096}, 4};
        // An unknown case is reported once and then treated like the kinds without an engine
        // sound.
        default: log_once("engine sound", "map objects: no engine sound %08X\n", sound_case); [[fallthrough]];
        case 0x800F5108_case: return {{}, {}, -1};
    }
}

}  // namespace

// Chooses a type's engine sound.
static void game_map_object_type_choose_sound(Ptr<MapObjectType> type) {
    constexpr u32 kKinds = 12;
    // Set first, so that the early return for an unknown kind leaves the type without a sound.
    type->engine_sound = -1;
    // Kind 0 wraps round to the largest u32, so the single comparison below turns away both 0 and
    // anything above 12.
    const u32 kind = u32(type->kind) - 1;
    if (kind >= kKinds) return;
    const EngineSound engine = engine_sound(engine_sound_cases[kind], type->number);
    type->engine_sound = engine.sound;
    if (engine.sound < 0) return;
    for (u32 i = 0; i < 2; ++i) {
        type->engine_pitches[i] = engine.pitches[i];
        type->engine_volumes[i] = engine.volumes[i];
    }
}

// --- Numbers from the disc ---------------------------------------------------------------------------

namespace {

constexpr u32 kSeats = 9;

// The disc has numbers with 6 or 12 binary places; what is left of them is whole.
u16 from_64ths(u32 number) { return u16(number >> 6); }
// Negative numbers survive the unsigned shift because narrowing drops the zeros that came in at
// the top. In 64ths, -128 is 0xFFFFFF80, shifts to 0x03FFFFFE and narrows to 0xFFFE, which is -2
// as s16. Fractions round down, so -100 also gives -2.
u16 from_4096ths(u32 number) { return u16(number >> 12); }

// Needs type.kind to be set already. The later lines work with the scaled thrust, steering_step
// and turn_step, so these must be filled before them.
void fill_driving(MapObjectType& type, const MapObjectTypeData& data) {
    type.top_speed = s16(from_64ths(data.top_speed));
    type.reverse_speed = s16(from_64ths(data.reverse_speed));
    type.reverse_thrust = s16(from_64ths(data.reverse_thrust));
    type.thrust = s16(from_64ths(data.thrust));
    type.steering_step = s16(from_4096ths(data.steering_step));
    // The sign is turned before the shift, which makes the brake a negative change of speed: 640
    // on the disc becomes -10.
    type.brake = s16(from_64ths(0 - data.brake));
    type.steering_return = from_4096ths(data.steering_return);
    type.unread_number5 = from_4096ths(data.unread_number5);
    type.steering_limit = s16(data.steering_limit);
    type.strength = data.strength;
    type.unread_number6 = data.unread_number6;
    type.coasting_loss = s16(from_64ths(data.coasting_loss));
    // A type without thrust keeps the zero from the build step, as there is nothing to divide by.
    // With a step of 20 and a thrust of 60 the result is 20 * 1143 / 60 = 381.
    if (type.thrust != 0) type.track_steering = s16(type.steering_step * 1143 / type.thrust);
    type.turn_step = s16(from_64ths(data.turn_step));
    type.turn_limit = s16(from_4096ths(data.turn_limit));
    // Both kinds of walker turn back three times as fast as they turn: a step of 40 gives a return
    // of 120, where other kinds get 40.
    const bool turns_back_fast = type.kind == kKindWalker || type.kind == kKindGiantWalker;
    type.turn_return = s16(turns_back_fast ? 3 * type.turn_step : s32(type.turn_step));
}

void fill_flight(MapObjectType& type, const MapObjectTypeData& data) {
    type.climb = s16(data.climb);
    type.drag = s16(data.drag);
    type.bank = s16(data.bank);
    // hard_bank is a factor in 4096ths. A bank of 512 with a factor of 6144, one and a half, gives
    // 768.
    type.hard_bank = s16(from_4096ths(data.bank * data.hard_bank));
    type.dive_angle = s16(data.dive_angle);
    type.turn_gain = s16(data.yaw_gain);
    type.ceiling = s16(data.ceiling);
    // The order has to match rate_limits on the disc: bank, pitch, level bank, level pitch.
    SteeringRate* const rates[] = {&type.bank_rate, &type.pitch_rate, &type.level_bank_rate, &type.level_pitch_rate};
    for (u32 i = 0; i < 4; ++i) rates[i]->limit = s16(from_4096ths(data.rate_limits[i]));
    type.bank_rate.acceleration = s16(data.bank_acceleration);
    type.level_bank_rate.acceleration = s16(data.level_bank_acceleration);
    type.pitch_rate.acceleration = s16(data.pitch_acceleration);
    type.level_pitch_rate.acceleration = s16(data.level_pitch_acceleration);
    if (type.kind == kKindPlane) {
        const s32 lift = *plane_lift_factor;
        // Speed squared over thrust, scaled by 2 to the 17th and divided by the squared lift
        // factor. Speed 100 and thrust 10 give 1000; with a factor of 1024 that ends as 125. The
        // shift leaves room only for a run below 16384 before the sign bit is reached.
        const s32 run = quotient(type.top_speed * type.top_speed, type.thrust);
        type.unread_number4 = s16(quotient(s32(u32(run) << 17), lift * lift));
    }
}

// Levels can come from anywhere, and the number is an index later.
s16 known_weapon(s16 number) { return u32(s32(number)) < kWeaponTypes ? number : s16(-1); }

// Node 0 is a real node, so the zeros from the build step cannot stand for "none". study_model
// tests the turret node for being at least 0.
void forget_nodes(MapObjectType& type) {
    for (Ram<s16>& node : type.track_nodes) node = -1;
    for (Ram<s16>& node : type.wheel_nodes) node = -1;
    type.turret_node = type.other_steered_node = -1;
}

// --- Where seats may not turn to ---

struct Arc {
    // Do not count on start being the smaller one: the table has arcs such as 3584 to 512.
    s16 start, end, rest;
};
struct SeatArcs {
    u32 seat_case;
    Arc seats[3];
};
// Looked up by case, not by position. Seats left out of a row are all zero, the same as in a fresh
// record.
constexpr SeatArcs kSeatArcs[] = {
    {0x800F4CF0_case, {{}, {512, 1536, 0}}},
    {0x800F4CFC_case, {{}, {1024, 2560, 0}}},
    {0x800F4D14_case, {{1024, 2560, 0}, {2560, 1024, 2048}}},
    {0x800F4D30_case, {{}, {3584, 512, 2048}}},
    {0x800F4D4C_case, {{1024, 3072, 0}, {2560, 512, 2048}, {3584, 1536, 2048}}},
    {0x800F4D8C_case, {{1024, 3072, 0}}},
    {0x800F4DA0_case, {{}, {3584, 512, 0}}},
    {0x800F4DB0_case, {}},
};
constexpr auto seat_arc_cases = case_table<kGame, 0x800C44C8, 75>;  // by id - 6

void fill_arcs(MapObjectType& type) {
    constexpr u32 kFirst = 6, kCount = 75;
    const u32 id = u32(type.number);
    // Unsigned, so ids below 6 wrap round to huge numbers and leave here too; 6 to 80 go on.
    if (id - kFirst >= kCount) return;  // they turn all round
    const u32 seat_case = seat_arc_cases[id - kFirst];
    const auto arcs = std::ranges::find(kSeatArcs, seat_case, &SeatArcs::seat_case);
    // With an unknown case the arcs stay zero, as for the ids outside the table.
    if (arcs == std::end(kSeatArcs)) {
        log_once("seat arcs", "map objects: no arcs %08X for the seats of %u\n", seat_case, id);
        return;
    }
    for (u32 seat = 0; seat < 3; ++seat) {
        type.arcs[seat].start = arcs->seats[seat].start;
        type.arcs[seat].end = arcs->seats[seat].end;
        type.arcs[seat].rest = arcs->seats[seat].rest;
    }
}

void fill_rotor(MapObjectType& type) {
    // Types not named here keep the zeros from the build step.
    switch (type.number) {
        case kEscortId:
        case kBomberId: type.rotor.set(0, -160, 550); break;
        case kGlazedId: type.rotor.set(0, -160, -370); break;
        case kDrifterId:
            type.rotor.set(0, -400, 0);
            type.rotor_lies = 1;
            break;
    }
}

}  // namespace

void game_map_object_type_read(u16 id, Ptr<MapObjectTypeData> from) {
    const Ptr<MapObjectType> record = game_map_object_type(id);
    if (!record) return;
    MapObjectType& type = *record;
    const MapObjectTypeData& data = *from;
    // Number and kind come first, because the fill functions and the choice of sound below decide
    // by them.
    type.number = id;
    type.kind = data.kind;
    type.entry = eng_level_entry_find(kEntryMapObject, id);
    fill_driving(type, data);
    fill_flight(type, data);
    // A number outside the weapon table, negative ones included, is stored as -1.
    type.weapons[0] = known_weapon(data.weapon);
    type.weapons[1] = known_weapon(data.second_weapon);
    type.other_weapon = data.other_weapon;
    // While this is zero, game_map_object_types_measure leaves the type alone.
    type.is_loaded = 0;
    type.unread_number7 = data.unread_number7;
    forget_nodes(type);
    type.can_hide = data.can_hide;
    type.insulation = data.insulation;
    type.burning_point = data.burning_point;
    fill_arcs(type);
    game_map_object_type_choose_sound(record);
    type.unread_number3 = type.kind == kKindHovercraft || type.kind == kKindFloater ? 6000 : 3000;
    type.hit_strength = data.hit_strength;
    type.blast_radius = data.blast_radius;
    type.turret_turn = 80;
    type.cargo_capacity = data.cargo_capacity;
    fill_rotor(type);
}

// --- What the models say -----------------------------------------------------------------------------
// Some nodes of a map object's model have names that tell what they are. Their beginning counts.

namespace {

constexpr Text operator_in_front_name{0x800C41F0};  // seat 0 works the weapon
constexpr Text operator_behind_name{0x800C41FC};    // seat 1 works it
constexpr Text seat_name{0x800C4208};               // with a number from the sixth character on, 1 to 9
constexpr Text track_name{0x800C4210};              // with a number from the seventh on, 1 or 2
constexpr Text wheel_name{0x800C4218};              // likewise, 1 to 4
constexpr Text turret_name{0x800C4220};
constexpr Text other_turret_name{0x800C4228};
constexpr Text turret_name_81{0x800C4230};  // for id 81 only
constexpr Text other_steered_name{0x800C4238};
constexpr Text on_turret_name{0x800C4240};       // moves with the turret
constexpr Text also_on_turret_name{0x800C4248};  // moves with it for some ids

// Box around nodes
struct MapObjectBox {
    Point low, high;
};

// Gathers what can only be settled after the last node. Nodes on the turret are moved by its
// pivot, and the turret may come after them in the model.
struct NamedNodes {
    std::vector<Ptr<ModelNode>> on_turret, also_on_turret;
    Ptr<MapObjectBox> body, turret;
};

void add_seat(MapObjectType& type, Ptr<ModelNode> node) {
    constexpr s16 kAboveSeat = 200;
    // Seat numbers count from 1. A name without a number gives 0, which wraps round to the largest
    // u32 and is refused with the numbers above 9.
    const u32 seat = u32(sdk_atoi(FIELD(node, name) + 5)) - 1;
    if (seat >= kSeats || type.seats >= kSeats) return;
    Point& point = type.seat_points[seat];
    point.set(node->position.x, s16(node->position.y + kAboveSeat), node->position.z);
    point.rest = node->position.rest;
    // Counts nodes, not the highest number, so the seats of a model must be numbered from 1
    // without gaps or repeats.
    ++type.seats;
}

// What turns with the turret is placed from its pivot.
void place_from_pivot(const MapObjectType& type, const std::vector<Ptr<ModelNode>>& nodes) {
    // This changes the model's own nodes, so it must happen once per loaded model; a second run
    // would take the pivot off again. With a pivot of (0, -200, 50), a node at (10, -260, 50)
    // moves to (10, -60, 0).
    for (const Ptr<ModelNode> node : nodes) {
        node->position.x -= type.pivot.x;
        node->position.y -= type.pivot.y;
        node->position.z -= type.pivot.z;
    }
}

constexpr auto on_turret_cases = case_table<kGame, 0x800C4250, 69>;  // by id - 13
bool has_more_on_turret(u32 id) {
    // The table covers ids 13 to 81. Smaller ones wrap round in the unsigned subtraction and count
    // as outside.
    constexpr u32 kFirst = 13, kCount = 69;
    if (id - kFirst >= kCount) return false;
    switch (const u32 turret_case = on_turret_cases[id - kFirst]) {
        case 0x800F3DEC_case: return true;
        default: log_once("on turret", "map objects: no case %08X for turrets\n", turret_case); [[fallthrough]];
        case 0x800F3E58_case: return false;
    }
}

void measure(const MapObjectBox& box, Ram<u16> (&edges)[3], Point& centre) {
    // Works in s32, so the widest distance, from -32768 to 32767, is 65535 and still fits the u16.
    const auto edge = [](s32 low, s32 high) { return u16(std::abs(high - low)); };
    // The shift rounds down, also below zero: -3 and 0 have their middle at -2.
    const auto middle = [](s32 low, s32 high) { return s16((low + high) >> 1); };
    const Point &low = box.low, &high = box.high;
    edges[0] = edge(low.x, high.x);
    edges[1] = edge(low.y, high.y);
    edges[2] = edge(low.z, high.z);
    centre.set(middle(low.x, high.x), middle(low.y, high.y), middle(low.z, high.z));
}

// --- Contact points ---

struct ContactPoint {
    s16 x, z;
    u16 sides;
};
constexpr u16 kFrontLeft = kPointIsFront | kPointIsLeft, kFrontRight = kPointIsFront | kPointIsRight;
constexpr u16 kBackLeft = kPointIsBack | kPointIsLeft, kBackRight = kPointIsBack | kPointIsRight;

// Left is negative x and back is negative z. With 320 and 290 the front left point is (-320, 290)
// and the back right one (320, -290). The empty fifth entry is the middle, which belongs to no
// side.
std::vector<ContactPoint> four_and_middle(s16 x, s16 z) {
    return {{s16(-x), z, kFrontLeft}, {x, z, kFrontRight}, {s16(-x), s16(-z), kBackLeft}, {x, s16(-z), kBackRight}, {}};
}

constexpr auto outline_cases = case_table<kGame, 0x800C4368, 84>;  // by id
// An empty list is a valid answer and gives the type a point count of 0.
std::vector<ContactPoint> contact_points(u32 id) {
    if (id >= kMapObjectIds) return {};
    switch (const u32 outline = outline_cases[id]) {
        case 0x800F40AC_case: return four_and_middle(320, 290);
        case 0x800F4118_case: return four_and_middle(180, 250);
        case 0x800F41D0_case:
        case 0x800F423C_case: return four_and_middle(340, 290);
        case 0x800F42A8_case: return four_and_middle(240, 290);
        case 0x800F4314_case:
            return {
                {-100, 400, kFrontLeft}, {100, 400, kFrontRight}, {-300, -290, kBackLeft}, {300, -290, kBackRight}, {}};
        // Two points on the centre line, with a front and a back but no left or right.
        case 0x800F4184_case: return {{0, 180, kPointIsFront}, {0, -250, kPointIsBack}};
        case 0x800F4194_case: return {{0, 250, kPointIsFront}, {0, -250, kPointIsBack}};
        default: log_once("outline", "map objects: no outline %08X\n", outline); [[fallthrough]];
        case 0x800F4394_case: return {};
    }
}

void set_contact_points(MapObjectType& type) {
    const std::vector<ContactPoint> points = contact_points(u32(type.number));
    for (u32 i = 0; i < points.size(); ++i) {
        type.points[i].set(points[i].x, 0, points[i].z);
        // The fourth number of the point carries the side flags. The longest outline has five
        // entries, so type.points needs room for that many.
        type.points[i].rest = s16(points[i].sides);
    }
    type.point_count = u16(points.size());
}

// --- All of it ---

constexpr Ptr<MapObjectBox> empty_box{0x800C41E0};

// Makes a box large enough for a model part.
void game_box_extend(Ptr<Point> low, Ptr<Point> high, Ptr<ModelNode> node) {
    const Point &a = node->corner_a, &b = node->corner_b;
    const auto take = [&](s32 low_x, s32 low_y, s32 low_z, s32 high_x, s32 high_y, s32 high_z) {
        // The box can only grow: each edge moves if the new corner lies further out. That makes it
        // harmless to add the same node twice.
        low->set(s16(std::min<s32>(low->x, low_x)), s16(std::min<s32>(low->y, low_y)),
                 s16(std::min<s32>(low->z, low_z)));
        high->set(s16(std::max<s32>(high->x, high_x)), s16(std::max<s32>(high->y, high_y)),
                  s16(std::max<s32>(high->z, high_z)));
    };
    // Here corner_a holds the higher y and corner_b the lower one. In the other branch y comes
    // from the negated x, x from z, and z from y: corners (100, -50, -30) and (-20, 60, 40) give a
    // box from (-30, -100, -50) to (40, 20, 60).
    if (node->shifts_palette) take(a.x, b.y, a.z, b.x, a.y, b.z);
    else take(a.z, s16(-a.x), a.y, b.z, s16(-b.x), b.y);  // its box has other axes
}

void extend(Ptr<MapObjectBox> box, Ptr<ModelNode> node) { game_box_extend(FIELD(box, low), FIELD(box, high), node); }

// Sorts one node by its name; place is its index in the model part. If two nodes share a role that
// has one field, such as the turret, the later one wins.
void note_node(MapObjectType& type, NamedNodes& found, Ptr<ModelNode> node, u32 place) {
    const auto is_named = [name = FIELD(node, name)](Text beginning, s32 length) {
        return sdk_strncmp(beginning, name, length) == 0;
    };
    // Without digits the result wraps round to the largest u32, so the range checks below refuse
    // it.
    const auto number = [name = FIELD(node, name)] { return u32(sdk_atoi(name + 6)) - 1; };
    // The first node belongs to the body whatever its name is.
    if (place == 0) extend(found.body, node);
    // Kept apart from the chain below, so such a node is still tested for the other names.
    if (is_named(operator_in_front_name, 8)) type.operator_seat = 0;
    else if (is_named(operator_behind_name, 8)) type.operator_seat = 1;

    if (is_named(seat_name, 4)) {
        add_seat(type, node);
    } else if (is_named(track_name, 5)) {
        if (const u32 track = number(); track < 2) {
            type.track_nodes[track] = s16(place);
            type.track_uvs[track] = node->uv;
        }
        extend(found.body, node);
    } else if (is_named(wheel_name, 5)) {
        if (const u32 wheel = number(); wheel < 4) type.wheel_nodes[wheel] = s16(place);
        extend(found.body, node);
    } else if (is_named(turret_name, 6) || is_named(other_turret_name, 6) ||
               (type.number == kGiantWalkerId && is_named(turret_name_81, 4))) {
        type.turret_node = s16(place);
        type.pivot.set(node->position.x, node->position.y, node->position.z);
        type.pivot.rest = node->position.rest;
        extend(found.turret, node);
    } else if (is_named(other_steered_name, 7)) {
        type.other_steered_node = s16(place);
        extend(found.body, node);
    } else if (is_named(on_turret_name, 6)) {
        // Not part of either box; its position is corrected after the loop.
        found.on_turret.push_back(node);
    } else if (is_named(also_on_turret_name, 6)) {
        found.also_on_turret.push_back(node);
    }
}

void study_model(CpuState& cpu, MapObjectType& type, Ptr<ModelPart> part) {
    const StackLocal<MapObjectBox> body(cpu), turret(cpu);
    // Both boxes start anew for each model, since game_box_extend never makes one smaller.
    for (const Ptr<MapObjectBox> box : {Ptr<MapObjectBox>(body), Ptr<MapObjectBox>(turret)})
        sys_copy32({box.address}, {empty_box.address}, sizeof(MapObjectBox) / 4);
    NamedNodes found{{}, {}, body, turret};
    type.seats = 0;
    // Stands for "no node has said so" during the loop; seat 0 is put in its place afterwards.
    type.operator_seat = -1;
    if (part->nodes)
        for (u32 i = 0; i < part->count; ++i) note_node(type, found, part->nodes + i, i);

    type.unread_number = 0;
    type.weapon_turns[0] = type.turret_node >= 0;
    // Must follow the loop, which finds the pivot, and needs a turret node for the pivot to mean
    // anything.
    if (type.turret_node >= 0) place_from_pivot(type, found.on_turret);
    type.weapon_turns[1] = has_more_on_turret(u32(type.number));
    if (type.weapon_turns[1]) place_from_pivot(type, found.also_on_turret);
    if (type.operator_seat < 0) type.operator_seat = 0;

    constexpr s32 kAxleDistance = 500;
    type.unread_number2 = kAxleDistance;
    // The table divides a full turn into 4096 steps, and the mask keeps the index inside it.
    const SineCosine& lock = sine_table[type.steering_limit & 0xFFF];
    // Axle distance over the tangent of the full steering angle. At a limit of 512, an eighth of a
    // turn, sine and cosine are equal and the radius is 500. A limit of 0 would divide by zero, so
    // it gives 0.
    type.turn_radius = s16(type.steering_limit ? quotient(kAxleDistance * lock.cosine, lock.sine) : 0);
    measure(*body, type.box, type.centre);
    measure(*turret, type.turret_box, type.turret_centre);
    set_contact_points(type);
}

}  // namespace

void game_map_object_types_measure(CpuState& cpu) {
    cpu_enter(cpu);
    const Ptr<Ram<u16>> numbers = model_numbers[kCategoryMapObject];
    if (!numbers) return;
    for (u32 id = 0; id < kMapObjectIds; ++id) {
        const Ptr<MapObjectType> type = game_map_object_type(u16(id));
        // 0xFFFF marks an id without a model and must be caught before it is used as an index into
        // models.
        if (!type || !type->is_loaded || numbers[id] == 0xFFFF) continue;
        const Ptr<ModelSet> model = models[numbers[id]];
        // Only the first part is studied, so a model where it is absent or has no nodes is skipped
        // and the type keeps its defaults.
        if (!model || !model->parts[0] || !model->parts[0]->count) continue;
        study_model(cpu, *type, model->parts[0]);
        cpu_turn(cpu);
    }
}

// --- Rotors ------------------------------------------------------------------------------------------

// A battle without aircraft that have one does not miss them.
void game_rotor_textures_find() {
    constexpr Text rotor_name{0x800C44B8}, blurred_rotor_name{0x800C44C0};
    // Asks the table of types, so the build step has to run first.
    if (std::ranges::none_of(kWithRotor, [](u32 id) { return bool(map_object_types[id].get()); })) return;
    const auto find = [](Text name, Ptr<TextureRef> out) {
        // If the texture is not found, the reference stays as it was.
        if (const Ptr<NamedTexture> texture = sys_tex_find(name))
            eng_texref_from_image(out, texture, sys_tex_clut(texture));
    };
    find(rotor_name, rotor);
    find(blurred_rotor_name, blurred_rotor);
}

// Ties each function to its address in the game. Whoever changes a signature above has to keep it
// fit for calls through this table.
static const TranslatedFunctions functions(kGame, {
    {0x800F38C4, translated<game_map_object_type>},
    {0x800F38E4, translated<game_map_object_types_measure>},
    {0x800F43DC, translated<game_rotor_textures_find>},
    {0x800F4468, translated<game_box_extend>},
    {0x800F46B0, translated<game_map_object_types_build>},
    {0x800F49C4, translated<game_map_object_type_read>},
    {0x800F4EE8, translated<game_map_object_type_choose_sound>},
});
