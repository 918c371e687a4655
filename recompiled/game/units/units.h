// Keeps all units, moves them on once a frame, and brings back those that return.
#pragma once
#include "eng/units/unit.h"

struct IndexPool;

// A placed or large unit that is to come back
struct UnitMarker {
    Ram<u16> slot;   // in marker_pool
    Ram<u16> kind;   // of the unit to make
    Ram<u16> due;    // frame, its low half: compare 16-bit differences
    Ram<u16> team;   // its number
    Point position;  // where it was created
};
static_assert(sizeof(UnitMarker) == 16);

inline constexpr Ptr<IndexPool> marker_pool{0x8010C278};    // 17 slots
inline constexpr Ptr<UnitMarker> unit_markers{0x80113A98};  // [17] block_pool follows at once: never take an 18th

// Makes all units and markers free at match start.
constexpr GameRoutine<void()> game_unit_pools_reset{0x800E0F3C};
// Gives every unit's record a palette in video memory.
constexpr GameRoutine<void()> game_units_init{0x800E0F94};
// Takes a record for a unit of a team. Null: all are in use.
constexpr GameRoutine<Ptr<Unit>()> game_unit_alloc{0x800E118C};
// Takes a record for a large unit. Null: all 8 are in use.
constexpr GameRoutine<Ptr<LargeUnit>()> game_obj960_alloc{0x800E11E0};
// Takes a record for a placed unit. Null: all 24 are in use.
constexpr GameRoutine<Ptr<PlacedUnit>()> game_placed_unit_alloc{0x800E1224};
// Takes a marker. Null: all 17 are in use.
constexpr GameRoutine<Ptr<UnitMarker>()> game_marker_alloc{0x800E1270};
// Gives a unit's record back.
constexpr GameRoutine<void(Ptr<Unit> unit)> game_unit_free{0x800E12AC};
// Gives a large unit's record back and leaves a marker if it is to return.
constexpr GameRoutine<void(Ptr<LargeUnit> unit)> game_obj960_free{0x800E12D4};
// Gives a placed unit's record back and leaves a marker if it is to return.
constexpr GameRoutine<void(Ptr<PlacedUnit> unit)> game_placed_unit_free{0x800E1368};
// Gives a marker back.
constexpr GameRoutine<void(Ptr<UnitMarker> marker)> game_marker_free{0x800E13FC};
// The newest unit. Null: none.
constexpr GameRoutine<Ptr<Unit>()> game_unit_list_first{0x800E1424};
// The newest large unit. Null: none.
constexpr GameRoutine<Ptr<LargeUnit>()> game_obj960_list_first{0x800E1468};
// The newest placed unit. Null: none.
constexpr GameRoutine<Ptr<PlacedUnit>()> game_placed_unit_first{0x800E149C};
// The unit after this one, round and round; null gives the newest.
constexpr GameRoutine<Ptr<Unit>(Ptr<Unit> unit)> game_unit_list_next{0x800E18B8};
// The same for large units.
constexpr GameRoutine<Ptr<LargeUnit>(Ptr<LargeUnit> unit)> game_obj960_list_next{0x800E192C};
// The same for placed units.
constexpr GameRoutine<Ptr<PlacedUnit>(Ptr<PlacedUnit> unit)> game_placed_unit_next{0x800E1990};

// --- Frames ----------------------------------------------------------------------------------------
// Makes a new unit a member of a team, with route, weapon and mind.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u16 team)> game_object_join_team{0x800E0D38};
// A frame of all units; removes dead ones and brings back those that are due.
constexpr GameRoutine<void(CpuState&)> game_units_update{0x800E14D8};
// The nearest unit with one of these state bits, 0 any; tells the squared distance.
constexpr GameRoutine<Ptr<Unit>(Ptr<ShortVector> point, u32 states, Ptr<Unit> except, Ptr<Ram<u32>> distance)>
    game_unit_nearest{0x800E1B9C};
