// Where crates come from: timetables, fixed places, broken blocks.
#pragma once
#include "battle/objects/world_object.h"

struct LevelEntry;
struct PointList;

// Where crates can fall
struct DropPoint {
    Ram<s16> x;  // in the world
    Ram<s16> z;  // in the world
};
static_assert(sizeof(DropPoint) == 4);

// Drops crates by a timetable
struct CrateZone {
    Ram<u32> kind_count;
    Ram<Ptr<LevelEntry>> kinds[15];  // one by chance for each crate
    Ram<u32> point_count;
    Ram<Ptr<DropPoint>> points[10];  // one by chance for each crate
    Ram<u32> period;                 // between two crates
    Ram<u32> since_last;             // starts full: the first crate comes at once
    Ram<u32> start;                  // of the drop clock
    Ram<u32> end;                    // 0 none; equal to start: one crate only
};
static_assert(sizeof(CrateZone) == 124);

struct PresetCrate {
    ShortVector position;  // y is not used
    Ram<s16> preset;       // 0 to 11; preset_slots tells its level slot
};
static_assert(sizeof(PresetCrate) == 8);

// A crate zone as the disc has it: times in seconds of 30 frames
struct CrateZoneRow {
    Ram<u32> drops_once;   // one crate, at the start
    Ram<u32> period;       // less 16
    Ram<u32> start;        // start time
    Ram<u32> end;          // 0 none
    Ram<u32> point_count;  // at most 10; the zones share out the drop points
    Ram<u32> first_kind;   // its place in the kind words; only the caller reads it
    Ram<u32> kind_count;   // at most 15
};
static_assert(sizeof(CrateZoneRow) == 28);

// Crates and map objects at fixed places
struct PresetCrateList {
    Ram<u32> count;         // of the crates
    PresetCrate crates[1];  // really `count` of them
};

constexpr u32 kPresetSlots = 12;
// level slot of each preset crate, here by the lowest `contents` bit of a chest
inline constexpr Ptr<Ram<u8>> preset_slots{0x800B3300};
inline constexpr Ptr<Ram<u32>> drop_point_count{0x800B9D24};        // 0: no crates fall on this level
inline constexpr Ptr<Ram<Ptr<DropPoint>>> drop_points{0x800B9D28};  // in the heap, 0 none
inline constexpr Ptr<Ram<u32>> crate_zone_count{0x800B9D2C};
inline constexpr Ptr<Ram<Ptr<CrateZone>>> crate_zones{0x800B9D30};  // in the heap, 0 none
inline constexpr Ptr<Ram<u32>> crate_zones_rest{0x800B9D48};  // not 0: no crate zone drops; the level set-up decides
inline constexpr Ptr<Ram<s32>> starting_crates{0x800BC324};   // how many were placed or hidden
inline constexpr Ptr<Ram<u32>> drop_clock{0x800BDA04};        // frames of the crate timetable

// Makes the level's crate zones.
void eng_crate_zones_create(u32 count, Ptr<CrateZoneRow> data, Ptr<Ram<u32>> kinds);
// Loads the drop points and starts the crates' clock.
void eng_crate_drops_init();
// Moves the crates' clock on and drops what is due.
void eng_crate_drops_step(CpuState&);

// --- At the start, and out of blocks ---------------------------------------------------------------
// Places the crates and map objects that the level presets.
void eng_preset_crates_place(CpuState&);
// Empties the pool of crates.
bool eng_crates_init();
// A step of the match start that does nothing.
bool eng_crates_no_step();
// Places the level's starting crates, or hides them in what stands there.
void eng_crates_place_initial(CpuState&, Ptr<PointList> spots);
// Throws crates around a broken block, by what the breaker needs.
void eng_crates_scatter(CpuState&, Ptr<HoldingObject> breaker, Ptr<Point> position, u32 count);
