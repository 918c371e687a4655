// Makes a level's areas and conditions, and finds areas by place, kind and owner.
#pragma once
#include "eng/objects/pools.h"
#include "game/areas/area.h"
#include "host/log.h"
#include "main/geometry.h"

#include <vector>

// Its rows count from the far edge
struct AreaDataRectangle {
    Ram<u32> column;  // cell of 256 units
    Ram<u32> row;     // against z
    Ram<u32> width;   // less 1
    Ram<u32> height;  // less 1
};
static_assert(sizeof(AreaDataRectangle) == 16);

// An area in the level's script. Its lists follow
struct AreaData {
    Ram<u32> unread;       // read by nobody
    Ram<s32> kind;         // -1 to 8
    Ram<s32> group;        // as in Area
    Ram<u32> unit_kinds;   // entries
    Ram<s32> teams;        // entries; -1 any team, no list
    Ram<u32> rectangles;   // entries
    Ram<u32> is_active;    // low half
    Ram<s32> value;        // kind 2: healing a second; kind 3: temperature
    Ram<u32> map_objects;  // entries
    Ram<s32> owner;        // team; low half
    Ram<u32> crates;       // words
};

// A unit kind, team or map object that counts in an area
struct AreaDataEntry {
    Ram<u16> number;  // unit kind, team or map object id
    Ram<u16> unused;
    Ram<u32> is_added;  // teams: not 0 means number + 4
};
static_assert(sizeof(AreaDataEntry) == 8);

inline constexpr Ptr<VirtualSlot> valued_area_vtable{0x800C4044};  // [4] areas that game_obj164_create makes
inline constexpr Ptr<VirtualSlot> area_vtable{0x800C4064};         // [4]

// Takes a record for a condition; there is always room.
constexpr GameRoutine<Ptr<AreaCondition>()> game_obj24_alloc{0x800E93F4};
// Takes memory for the level's conditions.
constexpr GameRoutine<void(u16 count)> game_obj24_level_load{0x800E94FC};
// Sets up the pool of conditions.
constexpr GameRoutine<void(u16 capacity)> game_obj24_pool_reset{0x800E9584};
// Turns the times of conditions on timers into frames.
constexpr GameRoutine<void()> game_obj24_level_setup{0x800E95AC};
// Takes a record for an area; there is always room.
constexpr GameRoutine<Ptr<Area>()> game_obj164_alloc{0x800E96F4};
// The newest area. Null: there is none.
constexpr GameRoutine<Ptr<Area>()> game_obj164_first{0x800E976C};
// The newest area of a kind; the cursor keeps its slot. Null: none.
constexpr GameRoutine<Ptr<Area>(Ptr<Ram<u32>> cursor, s32 kind)> game_obj164_first_of{0x800E97B8};
// The next area of that kind. Null: no more.
constexpr GameRoutine<Ptr<Area>(Ptr<Ram<u32>> cursor, s32 kind)> game_obj164_next_of{0x800E981C};
// Takes memory for the level's areas.
constexpr GameRoutine<void(u16 count)> game_obj164_level_load{0x800E991C};
// Sets up the pool of areas.
constexpr GameRoutine<void(u16 capacity)> game_obj164_pool_reset{0x800E99BC};
// A frame of all areas.
constexpr GameRoutine<void(CpuState&)> game_obj164_update_all{0x800E99E4};
// The nearest area of a kind, by who owns it; -1: any team.
constexpr GameRoutine<Ptr<Area>(Ptr<ShortVector> position, s32 kind, s32 spared_team, s32 wanted_team)>
    game_obj164_find_match{0x800E9A90};
// How many areas of a kind another team, or nobody, owns.
constexpr GameRoutine<u16(s32 kind, s32 spared_team)> game_obj164_scan_of{0x800E9BC8};
// The areas around a place; gives their number.
constexpr GameRoutine<u16(Ptr<ShortVector> position, Ptr<Ram<Ptr<Area>>> out)> game_obj164_at_position{0x800EA358};
// The same as a list.
inline std::vector<Ptr<Area>> areas_at(CpuState& cpu, Ptr<ShortVector> position) {
    constexpr u32 kMost = 128;
    struct Room {
        Ram<Ptr<Area>> areas[kMost];
    };
    if (area_pool->used > kMost) {
        log_once("areas", "areas: %u are too many\n", u32(area_pool->used));
        return {};
    }
    StackLocal<Room> room(cpu);
    const u32 count = game_obj164_at_position(position, {Ptr<Room>(room).address});
    std::vector<Ptr<Area>> found;
    for (u32 i = 0; i < count; ++i) found.push_back(room->areas[i]);
    return found;
}
// Whether units of this kind count in the area.
constexpr GameRoutine<bool(Ptr<Area> area, u16 kind)> game_obj164_has_id{0x800EA97C};

// --- From the script -------------------------------------------------------------------------------
// Makes an area from the level's script.
constexpr GameRoutine<Ptr<Area>(Ptr<Area> record, Ptr<AreaData> data)> game_obj164_init{0x800E9CF8};
// Reads what counts in the area.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<AreaData> data)> game_obj164_read_lists{0x800EA16C};
// Makes the area that counts the players' teams, wherever they are.
constexpr GameRoutine<Ptr<Area>()> game_obj164_create_a{0x800EA9D4};
// Makes a timer that runs.
constexpr GameRoutine<Ptr<Area>()> game_obj164_create_b{0x800EAA84};
// Makes an area that can heal or heat.
constexpr GameRoutine<Ptr<Area>(Ptr<Area> record, Ptr<AreaData> data)> game_obj164_create{0x800EABCC};

// --- Called by address alone -----------------------------------------------------------------------
// Reads lists and rectangles; puts unused goals out of play.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<AreaData> data)> game_obj164_setup{0x800EAD3C};
