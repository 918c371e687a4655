// Areas of the map that count who is in them, and conditions on their counts.
#pragma once
#include "console/calls.h"

struct Actor;
struct AreaData;
struct IndexPool;

// Cells of 256 units, both ends inclusive
struct AreaRectangle {
    Ram<s16> first_column;  // by x
    Ram<s16> first_row;     // by z
    Ram<s16> last_column;   // inclusive
    Ram<s16> last_row;      // inclusive
};
static_assert(sizeof(AreaRectangle) == 8);

enum AreaFlag : u16 {
    kAreaTimerRuns = 0x1,  // a timer counts frames
};
enum AreaKind : s32 {
    kAreaIsUnused = -1,
    kAreaEverywhere = 0,  // counts units wherever they are
    kAreaLists = 1,       // the units in it, for triggers that clear areas
    kAreaHeals = 2,
    kAreaHeats = 3,
    kAreaIsHeld = 4,  // by the team that was alone in it last
    kAreaTimer = 5,
    kAreaGoal = 6,
    kAreaCrates = 7,
    kAreaRiders = 8  // counts those of map objects
};
// Part of the map that counts who is in it, or a timer
struct Area {
    Ram<u16> slot;                 // in area_pool
    Ram<u16> teams;                // counted in this frame
    Ram<u16> map_objects;          // counted in this frame, or their riders
    Ram<u16> team_bits;            // a bit for each team that was counted
    Ram<u16> count;                // units by kind, or crates; a timer's frames
    Ram<u16> rectangle_count;      // 0: no place on the map
    Ram<u16> unit_kind_count;      // 0 any kind
    Ram<s16> team_count;           // -1: any team
    Ram<s16> map_object_id_count;  // 0 none
    Ram<s16> crate_number_count;   // 0 none
    Ram<s16> activity;             // 0: not found by position, conditions on it fail
    Ram<u16> unit_count;           // in `units`
    AreaRectangle rectangles[4];   // cells that belong to it
    Ram<s16> x;                    // middle, in the world
    Ram<s16> z;                    // middle, in the world
    Ram<u16> unit_kinds[4];        // kinds of units that count
    Ram<u16> team_numbers[4];      // teams that count; six players run into map_object_ids
    Ram<u16> map_object_ids[2];    // map objects that count
    Ram<u16> crate_numbers[2];     // numbers of LevelEntries
    Ram<s32> kind;                 // an AreaKind
    Ram<s32> group;                // 0 all teams, 1 the level's, 2 added ones, 3 players
    Ram<Ptr<Actor>> units[12];     // that were counted, for triggers that clear areas
    Ram<s32> value;                // kind 2: healing a frame; kind 3: temperature
    Ram<s32> is_steady;            // 1: somebody is there and nothing has changed
    Ram<s32> was_steady;           // in the frame before
    Ram<u16> last_sum;             // teams + map_objects + count of the frame before
    Ram<s16> owner;                // team that holds it; -1 none, 0x7fff out of play
    Ram<u16> flags;                // AreaFlag
    Ram<u16> unused;
    Ram<Ptr<VirtualSlot>> vtable;  // at the end
};
static_assert(sizeof(Area) == 164);
// What conditions compare and labels show.
inline u16 total_of(const Area& area) { return u16(area.teams + area.map_objects + area.count); }

// Kinds of conditions that somebody looks for
enum AreaConditionKind : s32 { kConditionCountsTeams = 0, kConditionWatchesOwner = 13, kConditionNamesOwner = 14 };
// What triggers and outcome rules wait for, or an action that they end with
struct AreaCondition {
    Ram<u16> slot;  // in condition_pool
    Ram<u16> unused;
    Ram<Ptr<Area>> area;        // that it looks at; 0 none
    Ram<Ptr<Area>> other_area;  // to compare with; 0 none
    Ram<s32> kind;              // 0 to 20; -1 not set yet
    Ram<s32> value;             // count, team or time: milliseconds, later frames
    Ram<u32> is_met;            // holds from now on without a test
};
static_assert(sizeof(AreaCondition) == 24);

inline constexpr Ptr<IndexPool> condition_pool{0x801172F4};            // as many slots as the level has conditions
inline constexpr Ptr<Ram<u16>> condition_count{0x8011730C};            // records in the heap; 0 none
inline constexpr Ptr<IndexPool> area_pool{0x80117310};                 // as many slots as the level has areas
inline constexpr Ptr<Ram<u16>> area_count{0x80117328};                 // records in the heap; 0 none
inline constexpr Ptr<Ram<Ptr<AreaCondition>>> conditions{0x80117EE4};  // first record
inline constexpr Ptr<Ram<Ptr<Area>>> areas{0x80117EE8};                // first record

constexpr GameMethod<void(CpuState&, Ptr<Area> area, Ptr<AreaData> data)> area_read{1};
constexpr GameMethod<void(CpuState&, Ptr<Area> area)> area_frame{2};
