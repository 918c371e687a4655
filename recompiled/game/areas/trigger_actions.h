// What triggers do: open drop zones, make units and map objects, change areas, scenery and ground.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"
#include "game/areas/area.h"

struct Trigger;

// Starts a trigger or ends it, with what follows.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger> trigger)> game_obj236_run{0x800EC36C};
// Drops chests from the sky, once it is done.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_drop_blocks{0x800ECDA8};
// Changes its regions of ground, once it is done.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_fill_slots{0x800ECF30};
// Lets other triggers start again, once it is done.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_rearm_linked{0x800ECFB0};
// Gives areas their new healing or temperature.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_set_area_values{0x800ED4C8};
// The scenery that it watches; callers ask for the first.
constexpr GameRoutine<Ptr<Scenery>(Ptr<Trigger> trigger, u16 index)> game_obj236_word_at{0x800ED534};
// Points for the team that owns the trigger's area, and for the others.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_award_points{0x800ED54C};
// Whether one of its conditions looks at the area.
constexpr GameRoutine<bool(Ptr<Trigger> trigger, Ptr<Area> area)> game_obj236_has_area{0x800ED740};
// Its first condition of a kind. Null: none.
constexpr GameRoutine<Ptr<AreaCondition>(Ptr<Trigger> trigger, s32 kind)> game_obj236_condition_of_type{0x800ED78C};

// --- Actions ---------------------------------------------------------------------------------------
// Opens (kind 0) or closes its drop zones.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_switch_zones{0x800EC53C};
// Makes units, each for the first of its teams with fewer than 4.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger> trigger)> game_obj236_spawn_units{0x800EC640};
// Makes map objects.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger> trigger)> game_obj236_spawn_map_objects{0x800EC9F8};
// Removes the units that its areas have listed.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger> trigger)> game_obj236_clear_areas{0x800ECAD8};
// A unit goes with a cry and lights. True, always.
constexpr GameRoutine<bool(CpuState&, Ptr<Trigger>, Ptr<Actor> unit)> game_obj236_blast_unit{0x800ECC48};
// Switches its scenery on or off, or gives it the colour of a team.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_switch_objects{0x800ED030};
// Turns all its scenery half round.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_flip_objects{0x800ED380};
// Gives its scenery nobody's colour at the start.
constexpr GameRoutine<void(Ptr<Trigger> trigger)> game_obj236_mark_objects{0x800ED474};
// Level 4: puts a new unit beside the carrier of kind 8, or deletes it.
constexpr GameRoutine<void(CpuState&, Ptr<Trigger>, Ptr<Actor> unit)> game_obj236_place_on_carrier{0x800ED7D8};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> trigger_cases{0x800C4084};  // [8] by trigger kind
