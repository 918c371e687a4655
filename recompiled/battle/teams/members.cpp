#include "battle/teams/members.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/contents.h"
#include "battle/effects/effects.h"
#include "battle/effects/particles.h"
#include "battle/ground/queries.h"
#include "battle/ground/tiles.h"
#include "battle/level/entries.h"
#include "battle/minds/memory.h"
#include "battle/units/construction.h"
#include "battle/units/control.h"
#include "sdk/memory.h"
#include "sys/match_settings.h"

#include <cstdlib>
#include <limits>

Ptr<Team> eng_team_construct(Ptr<Team> team) {
    team->vtable = team_record_vtable;
    eng_pool_construct(FIELD(team, member_slots));
    eng_pool_construct(FIELD(team, enemy_slots));
    eng_pool_construct(FIELD(team, ally_slots));
    team->battle_goal = -1;
    team->last_chatter = 32000;
    return team;
}

static void eng_team_destruct(CpuState& cpu, Ptr<Team> team, u32 flags) {
    team->vtable = team_record_vtable;
    eng_pool_destruct(cpu, FIELD(team, ally_slots), 2);
    eng_pool_destruct(cpu, FIELD(team, enemy_slots), 2);
    eng_pool_destruct(cpu, FIELD(team, member_slots), 2);
    if (flags & 1) sdk_free(cpu, team.address);
}

void eng_team_init(Ptr<Team> team, u32 number) {
    eng_pool_init(FIELD(team, member_slots), std::size(team->members));
    eng_pool_init(FIELD(team, enemy_slots), std::size(team->enemies));
    eng_pool_init(FIELD(team, ally_slots), std::size(team->allies));
    team->build_cell = -1;
    team->building_item = 0;
    team->builder = {};
    team->leader = {};
    team->order_marker = {};
    team->has_lost = 0;
    team->score = 0;
    team->builds_freely = 0;
    team->arrival_heading = -4096;
    team->spare[0] = team->spare[1] = 0;
    team->number = number;
}

void eng_team_set_base(Ptr<Team> team, Ptr<TeamBase> base) {
    team->base = base;
    if (!base) return;
    base->owner = team;
    eng_tiles_set_side(base, team->side);
}
void eng_team_take_base(Ptr<Team> team, u32 base) { eng_team_set_base(team, bases + base); }

void eng_team_add_points(Ptr<Team> team, s32 points, bool always) {
    if (match_settings->shows_teams || always) team->score = s32(u32(+team->score) + u32(points));
}

Ptr<Team> eng_team_with_most_points() {
    s32 most = std::numeric_limits<s32>::min();
    Ptr<Team> top{};
    for (u32 i = 0; i < *team_count; ++i) {
        if (teams[i].score <= most) continue;
        most = teams[i].score;
        top = teams + i;
    }
    return top;
}

// --- Members, enemies, allies ----------------------------------------------------------------------

template <class Item>
static bool add(Ptr<IndexPool> slots, Ptr<Ram<Ptr<Item>>> items, Ptr<Item> item) {
    const u32 slot = eng_pool_alloc(slots);
    if (slot == IndexPool::kNone) return false;
    items[slot] = item;
    return true;
}
template <class Item>
static u32 slot_of(Ptr<IndexPool> slots, Ptr<Ram<Ptr<Item>>> items, Ptr<Item> item) {
    u32 slot = slots->head;
    while (slot != IndexPool::kNone && items[slot] != item) slot = slots->next[slot];
    return slot;
}
template <class Item>
static bool remove(Ptr<IndexPool> slots, Ptr<Ram<Ptr<Item>>> items, Ptr<Item> item) {
    const u32 slot = slot_of(slots, items, item);
    if (slot == IndexPool::kNone) return false;
    items[slot] = {};
    eng_pool_free(slots, slot);
    return true;
}

bool eng_team_add_member(Ptr<Team> team, Ptr<Actor> unit) {
    return add(FIELD(team, member_slots), FIELD(team, members), unit);
}
bool eng_team_add_enemy(Ptr<Team> team, Ptr<Team> enemy) {
    return enemy != team && add(FIELD(team, enemy_slots), FIELD(team, enemies), enemy);
}
bool eng_team_add_ally(Ptr<Team> team, Ptr<Team> ally) {
    return add(FIELD(team, ally_slots), FIELD(team, allies), ally);
}
bool eng_team_remove_enemy(Ptr<Team> team, Ptr<Team> enemy) {
    return remove(FIELD(team, enemy_slots), FIELD(team, enemies), enemy);
}

Ptr<Unit> team_new_unit(CpuState& cpu, Ptr<Team> team, u16 kind) {
    const Ptr<Unit> unit = eng_unit_create(cpu, kind);
    if (!unit) return {};
    if (!eng_team_add_member(team, unit)) {
        object_destroy(cpu, unit, 3);
        return {};
    }
    eng_unit_set_owner(unit, team);
    unit->palette_row = unit->shown_palette_row = s16(team->side);
    return unit;
}

bool teams_are_reinforced() {
    const MatchType type = match_settings->type;
    return type == kMatchCapture || type == kMatchDomination || type == kMatchBombs ||
           match_settings->level == kLevelOfAreas;
}

bool eng_team_remove_member(Ptr<Team> team, Ptr<Actor> unit) {
    if (team->builder == unit) team->builder = {};
    if (!remove(FIELD(team, member_slots), FIELD(team, members), unit)) return false;
    if (team->member_slots.used != 0 && !team->has_lost) return true;
    if (!teams_are_reinforced())
        for (u32 i = 0; i < *team_count; ++i) eng_team_remove_enemy(teams + i, team);
    if (!team->has_lost) team->leader = {};
    return true;
}

Ptr<Actor> eng_team_first_member(Ptr<Team> team) {
    const u32 slot = team->member_slots.head;
    return slot == IndexPool::kNone ? Ptr<Actor>{} : FIELD(team, members)[slot].get();
}

u32 eng_team_member_slot(Ptr<Team> team, Ptr<Actor> unit) {
    return slot_of(FIELD(team, member_slots), FIELD(team, members), unit);
}

Ptr<Actor> eng_team_next_member(Ptr<Team> team, Ptr<Actor> unit) {
    const u32 slot = eng_team_member_slot(team, unit);
    if (slot == IndexPool::kNone) return unit;
    const u32 next = team->member_slots.next[slot];
    return FIELD(team, members)[next == IndexPool::kNone ? +team->member_slots.head : next];
}

// --- What the team builds --------------------------------------------------------------------------

constexpr u32 kBaseMiddle = 4;
constexpr s32 kCellSize = 256;

struct BuildingSize {
    s32 columns, layer, rows;  // it begins in a layer, counted from 1
};
static BuildingSize size_of_item(CpuState& cpu, u32 item) {
    const StackLocal<Ram<u16>> columns(cpu), layer(cpu), rows(cpu);
    game_build_item_size(u16(item), columns, layer, rows);
    return {*columns, *layer, *rows};
}
static u32 cell_at(s32 layer, s32 row, s32 column) { return u32(9 * (layer - 1) + 3 * row + column); }

s32 eng_team_next_build_cell(CpuState& cpu, Ptr<Team> team) {
    cpu_enter(cpu);
    const Ptr<TeamBase> base = team->base;
    if (!base) return -1;
    const BuildingSize size = size_of_item(cpu, u32(+team->building_item));
    s32 found = -1;
    for (s32 column = 0; column < size.columns; ++column) {
        for (s32 row = 0; row < size.rows; ++row) {
            const s32 cell = s32(cell_at(size.layer, row, column));
            if (FIELD(base, cells)[u32(cell)]) continue;
            found = cell;
            if (cell != team->build_cell) return team->build_cell = cell;
        }
    }
    return team->build_cell = found;
}

static void show_building(CpuState& cpu, Ptr<TeamBase> base, s32 layer, u16 icon) {
    constexpr u32 kRisingIcon = 11, kGrey = 0x808080;
    constexpr s16 kSize = 512;
    const StackLocal<Point> place(cpu);
    game_base_cell_centre(base, place, kBaseMiddle);
    place->y = s16(eng_ground_height(place) - kCellSize * layer);
    eng_particle_construct(eng_effect_alloc(), place, {}, kRisingIcon, kSize, u8(icon), kGrey, 0);
}

void eng_team_start_item(CpuState& cpu, Ptr<Team> team, Ptr<Actor> builder) {
    cpu_enter(cpu);
    constexpr u8 kAnnouncementDelay = 60;
    const s32 item = build_menu[u32(+team->building_item)];
    team->building_item = item;
    team->builder = item ? builder : Ptr<Actor>{};
    const Ptr<TeamBase> base = team->base;
    if (item == 0 || !base || base->is_closed) return;
    const Ptr<LevelEntry> toy = level_slots[u32(item - 1)];
    show_building(cpu, base, size_of_item(cpu, u32(item)).layer, toy->icon);
    team->announcer = builder;
    builder->builder_delay = kAnnouncementDelay;
}

void eng_team_build_freely(CpuState& cpu, Ptr<Team> team, bool is_on) {
    cpu_enter(cpu);
    constexpr u16 kFreeBuildingIcon = 41;
    if (team->builds_freely == u32(is_on)) return;
    team->builds_freely = is_on;
    const Ptr<TeamBase> base = team->base;
    if (is_on && base && !base->is_closed) show_building(cpu, base, 1, kFreeBuildingIcon);
}

// --- Where the builder stands ----------------------------------------------------------------------

// A builder stands beside one of the building's four corners, at one of its two outer sides.
enum BuildPlace : u32 {
    kPlaceIsFurther = 1,  // beside the second row or column
    kPlaceIsBehind = 2,   // at the side with the higher coordinates
    kPlaceIsAlongX = 4,   // at a side that x leads to
};
// Sets of these eight places, a bit for each
constexpr u32 kAllPlaces = 0xFF;
constexpr u32 kAtFirstColumn = 0x05, kAtSecondColumn = 0x0A, kAtFirstRow = 0x50, kAtSecondRow = 0xA0;
constexpr u32 kAtCorner0 = 0x11, kAtCorner1 = 0x42, kAtCorner3 = 0x24, kAtCorner4 = 0x88;  // by the cell there

static u32 free_places(Ptr<TeamBase> base, const BuildingSize& size) {
    const auto is_taken = [&](u32 cell) { return bool(base->cells[cell]); };
    u32 places = kAllPlaces;
    const auto leave_out = [&](bool applies, u32 some) {
        if (applies) places &= ~some;
    };
    if (size.layer == 1) {
        leave_out(is_taken(0), kAtCorner0);
        leave_out(is_taken(1), kAtCorner1);
        leave_out(is_taken(3), kAtCorner3);
        leave_out(is_taken(4), kAtCorner4);
    } else if (size.columns == 2 && size.rows == 2) {
        leave_out(is_taken(9) && is_taken(10), kAtFirstRow);
        leave_out(is_taken(12) && is_taken(13), kAtSecondRow);
        leave_out(is_taken(9) && is_taken(12), kAtFirstColumn);
        leave_out(is_taken(10) && is_taken(13), kAtSecondColumn);
    } else if (size.columns == 2) {
        leave_out(is_taken(9), kAtFirstColumn);
        leave_out(is_taken(10), kAtSecondColumn);
    }
    // Of a narrow building a side counts only when both its ends are free.
    if (size.columns == 1) {
        leave_out(true, kAtSecondColumn);
        leave_out((places & kAtFirstRow) != kAtFirstRow, kAtFirstRow);
        leave_out((places & kAtSecondRow) != kAtSecondRow, kAtSecondRow);
    }
    if (size.rows == 1) {
        leave_out(true, kAtSecondRow);
        leave_out((places & kAtFirstColumn) != kAtFirstColumn, kAtFirstColumn);
        leave_out((places & kAtSecondColumn) != kAtSecondColumn, kAtSecondColumn);
    }
    if (size.layer >= 2 && (size.rows < 2 || size.columns < 2)) {
        leave_out(size.rows == 1 && is_taken(3), kAtCorner3);
        leave_out(size.columns == 1 && is_taken(1), kAtCorner1);
        leave_out(is_taken(4), kAtCorner4);
    }
    return places;
}

// The eight places in the order in which the builder comes by, a digit each from the lowest on. One order ends early.
static u32 nearest_places(s32 x, s32 z) {
    if (std::abs(x) < std::abs(z)) {
        if (x < 0) return z < 0 ? 0x32765410 : 0x10674532;
        return z < 0 ? 0x23547601 : 0x01456723;
    }
    if (x < 0) return z < 0 ? 0x76321054 : 0x67103245;
    return z < 0 ? 0x54230176 : 0x45012367;
}

void eng_team_build_plan(CpuState& cpu, Ptr<Team> team, Ptr<Actor> builder, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    mind->build_cell = -1;
    const Ptr<TeamBase> base = team->base;
    if (!base) return;
    const BuildingSize size = size_of_item(cpu, u32(+team->building_item));
    const u32 free = free_places(base, size);
    u32 places =
        nearest_places(builder->position.x - base->grid_x - kCellSize, builder->position.z - base->grid_z - kCellSize);
    while (places && !(free >> (places & 0xF) & 1)) places >>= 4;
    if (!places) return;

    const u32 place = places & 0xF;
    const bool is_further = place & kPlaceIsFurther, is_behind = place & kPlaceIsBehind;
    const auto outside = [&](s32 cells) { return is_behind ? cells : -1; };
    const auto side = [&](s32 cells) { return is_behind ? cells - 1 : 0; };
    s32 column = is_further, row = is_further, beside_column = is_further, beside_row = is_further;
    if (place & kPlaceIsAlongX) column = side(size.columns), beside_column = outside(size.columns);
    else row = side(size.rows), beside_row = outside(size.rows);

    const u32 cell = cell_at(size.layer, row, column);
    mind->build_cell = mind->next_build_cell = s32(cell);
    if (size.layer == 2 && FIELD(base, cells)[cell]) {
        mind->build_cell = s32(cell_at(3, row, column));
        mind->next_build_cell = s32(place & kPlaceIsAlongX ? cell_at(2, row, 1 - column) : cell_at(2, 1 - row, column));
    }

    const auto middle = [](s32 corner, s32 cells) { return s16(corner + kCellSize / 2 + kCellSize * cells); };
    const StackLocal<Point> standing(cpu);
    standing->set(middle(base->grid_x, beside_column), 0, middle(base->grid_z, beside_row));
    standing->y = eng_ground_height(standing);
    game_mind_set_goal_point(mind, standing);
}

static const TranslatedFunctions functions(kEng, {
    {0x800764E8, translated<eng_team_init>},
    {0x80076564, translated<eng_team_take_base>},
    {0x800765B8, translated<eng_team_set_base>},
    {0x800765F0, translated<eng_team_add_points>},
    {0x80076624, translated<eng_team_construct>},
    {0x8007667C, translated<eng_team_destruct>},
    {0x800767A0, translated<eng_team_add_member>},
    {0x800767F8, translated<eng_team_remove_member>},
    {0x8007698C, translated<eng_team_add_enemy>},
    {0x800769E8, translated<eng_team_remove_enemy>},
    {0x80076A70, translated<eng_team_add_ally>},
    {0x80076B50, translated<eng_team_first_member>},
    {0x80076B78, translated<eng_team_next_member>},
    {0x80076C68, translated<eng_team_member_slot>},
    {0x80076CCC, translated<eng_team_next_build_cell>},
    {0x80076DDC, translated<eng_team_build_plan>},
    {0x80077624, translated<eng_team_start_item>},
    {0x8007772C, translated<eng_team_build_freely>},
    {0x800A4748, translated<eng_team_with_most_points>},
});
