// What triggers do: open drop zones, make units and map objects, change areas, scenery and ground.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"
#include "game/areas/area.h"

struct Trigger;

// Starts a trigger or ends it, with what follows. The player's disc knows which kind does what.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger> trigger)> game_obj236_run{0x800EC36C};
// Drops chests from the sky, once it is done.
void game_obj236_drop_blocks(Ptr<Trigger> trigger);
// Changes its regions of ground, once it is done.
void game_obj236_fill_slots(Ptr<Trigger> trigger);
// Lets other triggers start again, once it is done.
void game_obj236_rearm_linked(Ptr<Trigger> trigger);
// Gives areas their new healing or temperature.
void game_obj236_set_area_values(Ptr<Trigger> trigger);
// The scenery that it watches; callers ask for the first.
Ptr<Scenery> game_obj236_word_at(Ptr<Trigger> trigger, u16 index);
// Points for the team that owns the trigger's area, and for the others.
void game_obj236_award_points(Ptr<Trigger> trigger);
// Whether one of its conditions looks at the area.
bool game_obj236_has_area(Ptr<Trigger> trigger, Ptr<Area> area);
// Its first condition of a kind. Null: none.
Ptr<AreaCondition> game_obj236_condition_of_type(Ptr<Trigger> trigger, s32 kind);

// --- Actions ---------------------------------------------------------------------------------------
// Opens (kind 0) or closes its drop zones.
void game_obj236_switch_zones(Ptr<Trigger> trigger);
// Makes units, each for the first of its teams with fewer than 4.
void game_obj236_spawn_units(CpuState&, Ptr<Trigger> trigger);
// Makes map objects.
void game_obj236_spawn_map_objects(CpuState&, Ptr<Trigger> trigger);
// Removes the units that its areas have listed.
void game_obj236_clear_areas(CpuState&, Ptr<Trigger> trigger);
// A unit goes with a cry and lights. True, always.
bool game_obj236_blast_unit(CpuState&, Ptr<Trigger>, Ptr<Actor> unit);
// Switches its scenery on or off, or gives it the colour of a team.
void game_obj236_switch_objects(Ptr<Trigger> trigger);
// Turns all its scenery half round.
void game_obj236_flip_objects(Ptr<Trigger> trigger);
// Gives its scenery nobody's colour at the start.
void game_obj236_mark_objects(Ptr<Trigger> trigger);
// Level 4: puts a new unit beside the carrier of kind 8, or deletes it.
void game_obj236_place_on_carrier(CpuState&, Ptr<Trigger>, Ptr<Actor> unit);
