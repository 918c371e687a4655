// A level's script: records that make areas, triggers and rules, and the conditions and actions of these.
#pragma once
#include "battle/areas/areas.h"
#include "battle/areas/triggers.h"
#include "battle/effects/sound_sources.h"
#include "battle/ground/tiles.h"

// What every record of a LevelScript begins with
struct ScriptRecord {
    Ram<u32> type;  // 1 to 15
};

// Makes an area
struct ScriptArea : ScriptRecord {
    AreaData data;  // its lists follow
};
static_assert(sizeof(ScriptArea) == 48);

// Makes a condition or an action
struct ScriptCondition : ScriptRecord {
    Ram<s32> area;        // index of an area; -1 none
    Ram<u32> kind;        // 0 to 20
    Ram<s32> value;       // 0 becomes 1 for kinds 5 and 6
    Ram<s32> other_area;  // index of an area; -1 none
};
static_assert(sizeof(ScriptCondition) == 20);

// Makes a trigger
struct ScriptTrigger : ScriptRecord {
    TriggerData data;  // its lists follow
};
static_assert(sizeof(ScriptTrigger) == 28);

// Makes an outcome rule. Its lists of words follow
struct ScriptRule : ScriptRecord {
    Ram<s8> conditions;     // words in the list
    Ram<s8> teams;          // words in the list; -1 all teams, no list
    Ram<s8> awards;         // words in the list
    Ram<s8> other_message;  // as in OutcomeRule
    Ram<s8> note;           // as in OutcomeRule
    Ram<u8> unused;
    Ram<s8> message;  // as in OutcomeRule
    Ram<u8> unused2;
    Ram<s32> levels;  // words in the list
};
static_assert(sizeof(ScriptRule) == 16);

enum ScriptRelationFlag : s32 {
    kRelationsCountFromAdded = 0x1,  // team number counts from the level's added teams
    kRelationsDirection = 0xE00,     // of the player's view
};
// Says whom a team fights. Its enemies follow, then its allies
struct ScriptRelations : ScriptRecord {
    Ram<u32> enemies;        // words in the list
    Ram<u32> allies;         // words in the list
    Ram<u32> team;           // whose relations these are
    Ram<s32> flags;          // ScriptRelationFlag; 360 and -360: no direction
    Ram<u32> building_item;  // that the team builds at the start; 0 none
    Ram<u32> built_item;     // that stands in its base; 0 none
};
static_assert(sizeof(ScriptRelations) == 28);

// Sets how soon a kind of unit comes back
struct ScriptRespawn : ScriptRecord {
    Ram<u32> kind;
    Ram<u32> unused;
    Ram<s16> respawn_delay;  // frames
    Ram<u16> unused2;
};
static_assert(sizeof(ScriptRespawn) == 16);

struct ScriptCircle {
    MapCell cell;
    Ram<u32> radius;    // in cells; 0: lifts the ground instead
    Ram<s32> strength;  // of what it does
};
static_assert(sizeof(ScriptCircle) == 16);

// Scorches or lifts circles of ground, which follow
struct ScriptTerrain : ScriptRecord {
    Ram<s32> count;
};

// Turns the nearest map object
struct ScriptMapObject : ScriptRecord {
    Ram<u16> heading;  // 4096 a turn
    Ram<u16> unused;
    MapCell cell;
};
static_assert(sizeof(ScriptMapObject) == 16);

// Makes a region of changing ground cells
struct ScriptCellRegion : ScriptRecord {
    CellRegionRow row;
};
static_assert(sizeof(ScriptCellRegion) == 36);

// Gives the scenery at a point a colour and a strength
struct ScriptScenery : ScriptRecord {
    Ram<s32> colour;    // below 0: as it is
    Ram<s32> strength;  // 0 to 300; below 0: as it is
    MapCell cell;
};
static_assert(sizeof(ScriptScenery) == 20);

// Makes a sound source between two points
struct ScriptSound : ScriptRecord {
    Ram<u16> unused;
    Ram<s16> points;       // two; 8 bytes each
    Ram<s32> words;        // two, behind the points
    SoundSourceData data;  // x and z are columns and rows until the record is read
};
static_assert(sizeof(ScriptSound) == 36);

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

// Loads the level's script: areas, triggers, outcome rules, start actions.
void eng_level_script_load(CpuState&);

// --- Conditions and actions ------------------------------------------------------------------------
// Whether a condition holds.
bool eng_condition_holds(Ptr<AreaCondition> condition);
// Does what an action says to its area.
void eng_action_run(Ptr<AreaCondition> action);
// Makes a condition on a new area that counts all players.
Ptr<AreaCondition> eng_condition_on_players(CpuState&, u32 kind, s32 value);
// Makes a condition on a new timer.
Ptr<AreaCondition> eng_condition_on_timer(CpuState&, u32 kind, s32 value);
