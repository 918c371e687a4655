// A level's script: records that make areas, triggers and rules, and the level's own settings.
#pragma once
#include "game/areas/area.h"

// Settings of a level
struct LevelRecord {
    Ram<u32> unused[12], unread_number;
    Ram<s32> gravity;  // fall of vehicles in a frame, in 64ths
    Ram<u32> unread_number2;
    Ram<s32> temperature;          // that everything goes back to
    Ram<u32> highest_temperature;  // that hot ground heats to
    Ram<u32> unused2;
    Ram<u8> music;  // channel
    Ram<u8> unused3[3];
    Ram<u32> drop_interval;  // frames between two falling blocks, at least 4
    Ram<u32> unused4[5];
    Ram<u32> crate_zones;       // number of zones; first argument of their set-up
    Ram<u32> first_crate_zone;  // index of the CrateZoneRow
    Ram<u32> unread_words[2];
    Ram<u32> crate_rows;       // how many rows the drop zones have
    Ram<u32> first_crate_row;  // index of the first
    Ram<s16> slot_entries[2];  // level entries for slots 3 and 4; -1 none
};
static_assert(sizeof(LevelRecord) == 128);

// Makes an area
struct ScriptArea {
    Ram<u32> type;  // as in ScriptRecord
    Ram<u32> unused;
    Ram<s32> kind;  // -1 to 8: which constructor
    Ram<u32> unused2;
    Ram<u32> unit_kinds;  // entries of 8 bytes
    Ram<s32> teams;       // entries of 8 bytes; -1 none
    Ram<u32> rectangles;  // entries of 16 bytes
    Ram<u32> unused3[2];
    Ram<u32> map_objects;  // entries of 8 bytes
    Ram<u32> unused4;
    Ram<u32> crates;  // entries of 4 bytes
};

// Makes a region of changing ground cells
struct ScriptCellRegion {
    Ram<u32> type;    // as in ScriptRecord
    Ram<u32> row[8];  // handed to eng_cell_region_setup, which changes it
};
static_assert(sizeof(ScriptCellRegion) == 36);

struct ScriptCircle {
    Ram<u32> column;    // cell of 256 units
    Ram<u32> row;       // counted against z
    Ram<u32> radius;    // in cells
    Ram<s32> strength;  // shade 64 x, lift 10 x it
};
static_assert(sizeof(ScriptCircle) == 16);

// Makes a condition or an action
struct ScriptCondition {
    Ram<u32> type;        // as in ScriptRecord
    Ram<s32> area;        // index of an area; -1 none
    Ram<u32> kind;        // 0 to 20
    Ram<s32> value;       // 0 becomes 1 for kinds 5 and 6
    Ram<s32> other_area;  // index of an area; -1 none
};
static_assert(sizeof(ScriptCondition) == 20);

// Turns the nearest map object
struct ScriptMapObject {
    Ram<u32> type;     // as in ScriptRecord
    Ram<u16> heading;  // 4096 a turn
    Ram<u16> unused;
    Ram<u32> column;  // cell of 256 units
    Ram<u32> row;     // counted against z
};
static_assert(sizeof(ScriptMapObject) == 16);

// What every record of a LevelScript begins with
struct ScriptRecord {
    Ram<u32> type;  // 1 to 15
};

enum ScriptRelationFlag : s32 {
    kRelationsCountFromAdded = 0x1,  // team number counts from the level's added teams
};
// Says whom a team fights. Its enemies follow, then its allies
struct ScriptRelations {
    Ram<u32> type;           // as in ScriptRecord
    Ram<u32> enemies;        // words in the list
    Ram<u32> allies;         // words in the list
    Ram<u32> team;           // whose relations these are
    Ram<s32> flags;          // ScriptRelationFlag: bits 9 to 11: first view direction; 360, -360 none
    Ram<u32> building_item;  // that the team builds at the start; 0 none
    Ram<u32> built_item;     // that stands in its base; 0 none
};

// Sets how soon a kind of unit comes back
struct ScriptRespawn {
    Ram<u32> type;  // as in ScriptRecord
    Ram<u32> kind;  // of the profile
    Ram<u32> unused;
    Ram<u16> respawn_delay;  // frames, for the profile
    Ram<u16> unused2;
};
static_assert(sizeof(ScriptRespawn) == 16);

// Makes an outcome rule. Its lists of words follow
struct ScriptRule {
    Ram<s32> kind;          // as in OutcomeRule
    Ram<s8> conditions;     // words in the list
    Ram<s8> teams;          // words in the list; -1 all teams, no list
    Ram<s8> awards;         // words in the list
    Ram<s8> other_message;  // as in OutcomeRule
    Ram<s8> note;           // as in OutcomeRule
    Ram<u8> unused;
    Ram<s8> message;  // as in OutcomeRule
    Ram<u8> unused2;
    Ram<u32> levels;  // words in the list
};

// Gives the scenery at a point a colour and a strength
struct ScriptScenery {
    Ram<u32> type;      // as in ScriptRecord
    Ram<s32> colour;    // below 0: as it is
    Ram<s32> strength;  // 0 to 300; below 0: as it is
    Ram<u32> column;    // cell of 256 units
    Ram<u32> row;       // counted against z
};
static_assert(sizeof(ScriptScenery) == 20);

// Makes a sound source between two points
struct ScriptSound {
    Ram<u32> type;  // as in ScriptRecord
    Ram<u16> unused;
    Ram<s16> points;     // 8 bytes each, from 12 on
    Ram<s32> words;      // behind the points
    Ram<u32> x1;         // column, then world units
    Ram<u32> z1;         // row, then world units
    Ram<u32> x2;         // column, then world units
    Ram<u32> z2;         // row, then world units
    Ram<u32> direction;  // low 12 bits
    Ram<u32> value;      // kept by the sound source
};

// Darkens and lifts circles of ground, which follow
struct ScriptTerrain {
    Ram<u32> type;   // as in ScriptRecord
    Ram<s32> count;  // of the circles
};

// Makes a trigger
struct ScriptTrigger {
    Ram<u32> type;  // as in ScriptRecord
    Ram<u32> unused[3];
    Ram<u16> unused2;
    Ram<u8> unused3;
    Ram<u8> unread_words;  // at the record's end
    Ram<u32> unused4;
    Ram<u32> map_object_rows;  // of four words each
};

// When blocks fall into a drop zone. Of each pair the first is for plain blocks, the second for mega blocks
struct BlockDropRow {
    Ram<u32> at_start[2];  // tries to drop a block at once; 0 none
    Ram<u32> start[2];     // frame of the first drop
    Ram<u32> end[2];       // frame of the last drop; 0 never
    Ram<u32> interval[2];  // frames; divides
    Ram<u32> limit[2];     // blocks that may lie there; the low half counts
};
static_assert(sizeof(BlockDropRow) == 40);

// How much of each there is in a level's script
struct LevelHeader {
    Ram<u16> triggers, unused, areas, conditions;
    Ram<s16> other_rules;  // outcome rules that do not replace the players' rule
    Ram<s16> rules;        // outcome rules; 0: the players' rule is made
    Ram<u32> unused2;
    Ram<u16> unused3, cell_regions, unused4;
    Ram<s16> sound_sources;  // at most 4 work
    Ram<s16> records;        // script records to come
    Ram<s16> start_actions;  // one word each, at most 4 in the game
    Ram<s32> time_limit;     // milliseconds; above 0 makes the time rule
    Ram<s16> label_area;     // area that the player's label counts; -1 none
    Ram<s16> label_number;   // second number of that label
    Ram<u32> drops_crates;   // 0: the crate zones rest
};
static_assert(sizeof(LevelHeader) == 40);

// What a level makes and waits for. The start actions follow, then the script records
struct LevelScript {
    Ram<u32> unused[4];
    LevelHeader header;  // the start actions follow, then the script records
};
static_assert(sizeof(LevelScript) == 56);

// Settings of all levels. Behind the records follow the crate zones, their kinds, and the BlockDropRows
struct LevelsFile {
    Ram<u16> count;  // of the LevelRecords, which start at 4
};

// [25] written by six_copy_crate_rows, a row for each drop zone
inline constexpr Ptr<BlockDropRow> added_drop_rows{0x8000CC00};
inline constexpr Ptr<Ram<u32>> unread_level_words{0x800B32F4};   // [2] written from the level record, read by nobody
inline constexpr Ptr<Ram<u32>> unread_level_number{0x800BC308};  // written from the level record, read by nobody
// a custom level's copy, written by disc_custom_crate_zones
inline constexpr Ptr<LevelsFile> custom_levels_file{0x80F20000};

// Loads the level's script: areas, triggers, outcome rules, start actions.
constexpr GameRoutine<void(CpuState&)> eng_level_setup_units{0x8006D87C};
// Makes teams enemies that the script has not dealt with.
constexpr GameRoutine<void()> eng_team_lists_default{0x8006ED78};

// --- Settings --------------------------------------------------------------------------------------
// Applies the level's settings: temperature, light, falling crates and blocks.
constexpr GameRoutine<void(CpuState&, u16 level, Ptr<LevelsFile> levels)> eng_level_crate_zones{0x8006DDC8};
// Tells the drop zones when blocks fall.
constexpr GameRoutine<void(CpuState&, u32 rows, u32 first, Ptr<BlockDropRow> table)> eng_drop_zone_rows_set{0x8006E050};
// Fills the level slots 3 and 4.
constexpr GameRoutine<void(Ptr<LevelRecord> level)> eng_level_slot_entries_set{0x8006EE88};

// --- What a record makes ---------------------------------------------------------------------------
// Script record: makes a trigger.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_obj236{0x8006F304};
// Script record: how soon a kind of unit comes back.
constexpr GameRoutine<void(Ptr<Ram<u32>> cursor)> eng_level_rec_value96{0x8006F3F4};
// Script record: makes an area.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_obj164{0x8006F458};
// Script record: makes a condition or an action.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_obj24{0x8006F568};
// Script record: darkens and lifts circles of ground.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_terrain{0x8006F5C0};
// Script record: makes an outcome rule.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_team_entry{0x8006F6D8};
// Script record: a team's enemies and allies, and what it builds.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_team_lists{0x8006F760};
// Script record: turns the nearest map object.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_mapobj_turn{0x8006F9D0};
// Script record: makes a region of changing ground cells.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_unit_slot{0x8006FB40};
// Script record: colour and strength of scenery.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_object_values{0x8006FB8C};
// Script record: makes a sound source.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<u32>> cursor)> eng_level_rec_sound_source{0x8006FCC0};
// Fills a condition from its script record, without the type word.
constexpr GameRoutine<Ptr<AreaCondition>(Ptr<AreaCondition> condition, Ptr<Ram<s32>> body)> eng_obj24_init{0x8006FF38};

// --- Conditions and actions ------------------------------------------------------------------------
// Whether a condition holds.
constexpr GameRoutine<bool(Ptr<AreaCondition> condition)> eng_trigger_condition_test{0x8006FFFC};
// Does what an action says to its area.
constexpr GameRoutine<void(Ptr<AreaCondition> action)> eng_trigger_action_run{0x8007025C};
// Makes a condition on a new area that counts all players.
constexpr GameRoutine<Ptr<AreaCondition>(CpuState&, u32 kind, s32 value)> eng_level_object_init_a{0x800703CC};
// Makes a condition on a new timer.
constexpr GameRoutine<Ptr<AreaCondition>(CpuState&, u32 kind, s32 value)> eng_level_object_init_b{0x80070428};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> script_reader_cases{0x80050D1C};  // [15] by record type - 1
inline constexpr Ptr<Ram<u32>> script_area_cases{0x80050F14};    // [10] by area kind + 1
inline constexpr Ptr<Ram<u32>> condition_cases{0x80050F44};      // [21] by condition kind
inline constexpr Ptr<Ram<u32>> action_cases{0x80050F9C};         // [21] by action kind
