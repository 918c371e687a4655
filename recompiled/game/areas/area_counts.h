// Counts who is in an area, and what that does to them and to its owner.
#pragma once
#include "eng/units/unit.h"
#include "game/areas/area.h"
#include "game/map_objects/map_object.h"

struct Bomb;
struct Crate;

// Counts the map objects that the area lists, wherever they are.
constexpr GameRoutine<void(Ptr<Area> area)> game_obj164_count_map_objects{0x800EA028};
// Counts the crates that the area lists, wherever they are.
constexpr GameRoutine<void(Ptr<Area> area)> game_obj164_count_crates{0x800EA0D0};
// Counts a unit and lets the area act on it.
constexpr GameRoutine<void(CpuState&, Ptr<Area> area, Ptr<Actor> unit)> game_obj164_unit_step{0x800EA498};
// Counts a map object, if the area lists it.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<MapObject> object)> game_obj164_link_test{0x800EA760};
// Counts a crate, if the area lists it.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<Crate> crate)> game_obj164_flag_test{0x800EA7E0};
// A bomb in a goal: 1 point for who held it, 5 when it explodes.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<Bomb> bomb)> game_obj164_award_points{0x800EA844};
// Heals the unit, or stops one of kind 53.
constexpr GameRoutine<void(Ptr<Area> area, Ptr<Actor> unit)> game_obj164_affect_unit{0x800EA924};
// The only team that is there; -1: none or several.
constexpr GameRoutine<s16(Ptr<Area> area)> game_obj164_single_team{0x800EAAEC};

// --- Called by address alone -----------------------------------------------------------------------
// Counts anew: members of teams, crates, map objects or frames.
constexpr GameRoutine<void(CpuState&, Ptr<Area> area)> game_obj164_step{0x800E9E14};
// Decides who owns the area and clears its counts.
constexpr GameRoutine<void(Ptr<Area> area)> game_obj164_settle{0x800EAC6C};
