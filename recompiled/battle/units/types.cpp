#include "battle/units/types.h"

#include "battle/blocks/contents.h"
#include "battle/level/entries.h"
#include "battle/level/map.h"
#include "battle/level/tables.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/start.h"
#include "battle/units/unit.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <vector>

namespace {

constexpr Ptr<Ram<u32>> unit_type_count{0x8010C22C};  // records in the block at unit_type_block
constexpr Ptr<Ram<Ptr<UnitType>>> unit_type_block{0x80117664};

Ptr<PlacedUnitList> placed_unit_list() { return level_section<PlacedUnitList>(&LevelBlock::more_kinds); }

// Those of the match itself, of the level's slots and of the units that it places. One can be there twice.
std::vector<u32> kinds_of_match() {
    constexpr std::size_t kMostKinds = 64;
    std::vector<u32> kinds{1};
    const auto add = [&](u32 kind) {
        if (kind < kUnitKinds && kinds.size() < kMostKinds) kinds.push_back(kind);
        else log_once("kinds", "units: kind %u is left out, after %zu others\n", kind, kinds.size());
    };
    if (match_settings->type == kMatchDeathmatch) add(34);
    if (match_settings->level == kLevelOfBuilder)
        for (const u32 kind : {48, 46, 47}) add(kind);
    if (match_settings->level == kLevelOfGuard) add(57);
    if (match_settings->is_tutorial) add(50);
    for (u32 slot = 18; slot-- > 0;) {
        const Ptr<LevelEntry> entry = level_slots[slot];
        if (entry && entry->category == kEntryUnit && entry->value != 1 && entry->value != 34) add(u16(entry->value));
    }
    const Ptr<PlacedUnitList> list = placed_unit_list();
    const Ptr<PlacedUnitEntry> units = (list + 1).as<PlacedUnitEntry>();
    for (u32 i = 0; i < list->count; ++i) add(units[i].kind);
    return kinds;
}

}  // namespace

// Empties the level's list of placed units unless the battle's type has them.
static void game_placed_units_limit() {
    const MatchType type = match_settings->type;
    if (type != kMatchStory && type != kMatchCapture) placed_unit_list()->count = 0;
}

// Only what the level needs has a type.
void game_kinds_mark_in_use() {
    for (u32 kind = 0; kind < kUnitKinds; ++kind)
        if (const Ptr<UnitType> type = unit_types[kind]) type->is_in_use = 1;
}

void game_unit_area_set(s16 min_x, s16 min_z, s16 max_x, s16 max_z) {
    unit_area->min_x = min_x;
    unit_area->min_z = min_z;
    unit_area->max_x = max_x;
    unit_area->max_z = max_z;
}

void game_unit_type_take_shape(Ptr<UnitType> type, Ptr<WorldObject> unit) {
    if (type->shape_kind != kShapeNone) return;
    const CollisionShape& shape = unit->shape;
    Ram<u16>(&sizes)[4] = type->shape_sizes;
    type->shape_kind = shape.kind;
    if (shape.kind == kShapeBox) {
        for (u32 i = 0; i < 3; ++i) sizes[i] = shape.box.edges[i];
        sizes[3] = u16(shape.offset.y);
    } else if (shape.kind == kShapeCylinder) {
        sizes[0] = eng_shape_radius(FIELD(unit, shape));
        sizes[1] = shape.round.height;
        sizes[2] = u16(shape.offset.y);
    } else if (shape.kind == kShapeNone) {
        for (Ram<u16>& size : sizes) size = 0;
    }
}

// --- Numbers of a kind -----------------------------------------------------------------------------

namespace {

u32 value_or(u32 value, u32 usual) { return value ? value : usual; }

s32 stun_decay(u32 threshold, u32 time) {
    if (time == 0) {
        log_once("stun time", "units: a kind is stunned for no time\n");
        return -1;
    }
    return s32((threshold << 12) / time) >> 12;
}

constexpr auto tough_kind_cases = case_table<kGame, 0x800C3D68, 49>;  // by kind - 13

// The units that guard a level in battles for it: hard to kill, stunned by a trifle, and soon back.
bool is_tough(u32 kind) {
    constexpr u32 kFirst = 13, kTough = 0x800E0C70_case, kUsual = 0x800E0CD8_case;
    if (match_settings->type != kMatchCapture || kind < kFirst || kind >= kUnitKinds) return false;
    const u32 rule = tough_kind_cases[kind - kFirst];
    if (rule != kTough && rule != kUsual) log_once("tough kinds", "units: kind %u has no rule (%08X)\n", kind, rule);
    return rule == kTough;
}

void make_tough(UnitType& type, const UnitTypeData& stats) {
    type.strength = u16(std::max(5 * stats.strength, 100u));
    type.stun_threshold = 5;
    type.stun_time = std::max<u16>(type.stun_time, 30);
    type.stun_decay = u32(stun_decay(type.stun_threshold, type.stun_time));
    type.respawn_delay = 0;
}

}  // namespace

// Builds the type of a kind.
static void game_unit_type_build(u32 kind, Ptr<UnitTypeData> from) {
    const UnitTypeData& stats = *from;
    const Ptr<UnitType> record = unit_types[kind];
    UnitType& type = *record;
    type.number = kind;
    type.entry = eng_level_entry_find(kEntryUnit, s32(kind));
    type.special_class = stats.special_class;

    type.walking_speed = u16(stats.walking_speed);
    type.unread_walking = u16(stats.unread_walking);
    type.loaded_speed = u16(stats.loaded_speed);
    type.unread_loaded = u16(stats.unread_loaded);
    type.heavy_speed = u16(stats.heavy_speed);
    type.unread_heavy = u16(stats.unread_heavy);
    type.jump_speed = s16(stats.jump_speed);
    type.unread_jump = u16(stats.unread_jump);
    type.acceleration = u16(stats.acceleration);
    type.drag = u16(stats.drag);
    type.turn_rate = u16(stats.turn_rate);

    type.insulation = s16(stats.insulation);
    type.strength = u16(stats.strength);
    type.hit_strength = u16(stats.hit_strength);
    type.unread_number = u16(stats.unread_number);
    type.is_in_use = 0;
    type.can_hide = stats.can_hide;
    type.weapon = s16(stats.weapon);
    type.carrier = s16(stats.carrier);
    type.look_distance = stats.look_distance;
    type.aim_turn = stats.aim_turn;
    type.aim_arc = stats.aim_arc;
    type.arrives_falling = 1;
    type.second_model = {};

    type.stun_threshold = u16(value_or(stats.stun_threshold, 40) << 6);
    type.stun_time = u16(value_or(stats.stun_time, 30));
    type.stun_decay = u32(stun_decay(type.stun_threshold, type.stun_time));
    type.throw_speed = value_or(stats.throw_speed, 4000);
    type.unread_factor = 4096;
    type.struggle_pause = u16(value_or(stats.struggle_pause, 8));
    type.struggle_count = u16(value_or(stats.struggle_count, 10));
    type.respawn_delay = -1;
    type.place_count = 0;
    type.route_number = 0;
    type.owner_count = 0;
    type.icon_kind = stats.icon_kind;
    type.model_number = stats.model_number;
    if (is_tough(kind)) make_tough(type, stats);
    type.shape_kind = kShapeNone;
    if (kind == kUnitRouted && match_settings->level == kLevelOfBomber)
        type.insulation = s16(type.insulation + std::min(type.insulation + 248, 4000));
}

void game_unit_types_build(Ptr<UnitTypeFile> file) {
    sys_fill32({unit_types.address}, 0, kUnitKinds);
    game_placed_units_limit();
    std::vector<u32> kinds = kinds_of_match();
    u32 count = u32(kinds.size());
    const Ptr<UnitType> profiles = level_table<UnitType>(count, "kinds of units");
    kinds.resize(count);
    sys_fill32({profiles.address}, 0, count * sizeof(UnitType) / 4);
    *unit_type_block = profiles;
    *unit_type_count = count;
    for (u32 i = 0; i < count; ++i) unit_types[kinds[i]] = profiles + i;
    *kind_count = file->count;
    for (const u32 kind : kinds) game_unit_type_build(kind, FIELD(file, kinds) + kind);
}

static const TranslatedFunctions functions(kGame, {
    {0x800E06F4, translated<game_unit_types_build>},
    {0x800E09F8, translated<game_unit_type_build>},
    {0x800E0E14, translated<game_unit_type_take_shape>},
    {0x800E0F00, translated<game_placed_units_limit>},
    {0x800E19FC, translated<game_unit_area_set>},
    {0x800E1A20, translated<game_kinds_mark_in_use>},
});
