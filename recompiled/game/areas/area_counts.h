// Counts who is in an area, and what that does to them and to its owner.
#pragma once
#include "eng/units/unit.h"
#include "game/areas/area.h"
#include "game/map_objects/map_object.h"

struct Bomb;
struct Crate;

// Counts the map objects that the area lists, wherever they are.
void game_obj164_count_map_objects(Ptr<Area> area);
// Counts the crates that the area lists, wherever they are.
void game_obj164_count_crates(Ptr<Area> area);
// Counts a unit and lets the area act on it.
void game_obj164_unit_step(CpuState&, Ptr<Area> area, Ptr<Actor> unit);
// Counts a map object, if the area lists it.
void game_obj164_link_test(Ptr<Area> area, Ptr<MapObject> object);
// Counts a crate, if the area lists it.
void game_obj164_flag_test(Ptr<Area> area, Ptr<Crate> crate);
// A bomb in a goal: 1 point for who held it, 5 when it explodes.
void game_obj164_award_points(Ptr<Area> area, Ptr<Bomb> bomb);
// Heals the unit, or stops one of kind 53.
void game_obj164_affect_unit(Ptr<Area> area, Ptr<Actor> unit);
// The only team that is there; -1: none or several.
s16 game_obj164_single_team(Ptr<Area> area);
