// Turrets that stand still, aimed by a rider or by themselves.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

// The nearest unit that a team fights; null team: of all. Null: none.
constexpr GameRoutine<Ptr<Actor>(CpuState&, Ptr<MapObject> object, Ptr<Team> team)> game_mapobj_nearest_unit{
    0x800FC900};

// --- Called by address alone -----------------------------------------------------------------------
// Is struck; map object 82 ignores it while it is a dome.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> object, Ptr<WorldObject> striker)> game_mapobj_g_board{0x800FC8B4};
// A turret's frame, or that of map object 82. False: it has exploded.
constexpr GameRoutine<bool(CpuState&, Ptr<GunTurret> turret)> game_mapobj_h_update{0x800FCCF0};
// Forgets a target or rider that goes away.
constexpr GameRoutine<void(CpuState&, Ptr<GunTurret> turret, Ptr<WorldObject> object)> game_mapobj_h_rider_clear{
    0x800FCFC8};
// Aims at its target, or as its driver steers.
constexpr GameRoutine<void(CpuState&, Ptr<GunTurret> turret)> game_mapobj_h_aim_step{0x800FD010};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u16>> gate_edges{0x800C4D70};  // [4] box of map object 82 as a gate
inline constexpr Ptr<Point> gate_shape_offset{0x800C4D78};
