// The giant walker of level 30: it pulls units aboard, leaps, and carries objects off.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

// key objects of the level in the last frame; one less: cue 68
inline constexpr Ptr<Ram<s16>> key_scenery_count{0x80117438};
inline constexpr Ptr<Ram<u32>> giant_was_announced{0x8011743C};  // 1 after cue 61; never reset
inline constexpr Ptr<Ram<s32>> boarding_call_time{0x80117440};  // frames until the giant walker calls while units board

// Pulls the computer's units aboard. True: all are.
constexpr GameRoutine<bool(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_gather_step{0x800FEC90};
// Throws all riders and the cargo off.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_carrier_unload{0x800FEE94};
// Pushes the units that got off outward and upward.
constexpr GameRoutine<void(Ptr<GiantWalker> giant)> game_mapobj_j_push_units{0x800FF114};
// Announces the boarding with a text.
constexpr GameRoutine<void()> game_mapobj_j_select_entry12{0x80100A3C};
// The first unit that no player controls; null: none.
constexpr GameRoutine<Ptr<Unit>()> game_mapobj_j_find_unit{0x80100A58};
// Lets that unit say something, from where the first team's leader is.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker>, s16 cue)> game_mapobj_j_unit_cue{0x80100AB0};

// --- Leaps and loads -------------------------------------------------------------------------------
// Takes off for a point, unless it is near.
constexpr GameRoutine<void(Ptr<GiantWalker> giant, Ptr<Point> point)> game_mapobj_j_link_step{0x800FFAE8};
// Takes off for an object, to lift it.
constexpr GameRoutine<void(Ptr<GiantWalker> giant, Ptr<WorldObject> target)> game_mapobj_j_link{0x800FFC64};
// A frame of its leap; on arrival it lifts the target.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_flight_step{0x800FFCD0};
// Its home area mends it; while there is one it cannot be destroyed.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_zone_check{0x80100418};
// Carries the load along and puts it down.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_carry_step{0x801005B8};
// The object that it carries; null: none.
constexpr GameRoutine<Ptr<WorldObject>(Ptr<GiantWalker> giant)> game_object_word_1820{0x80100A30};

// --- Called by address alone -----------------------------------------------------------------------
// Its frame: home, flight, load and boarding, then a vehicle's.
constexpr GameRoutine<bool(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_update{0x800FF1F4};
// Forgets a load, target or rider that goes away.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant, Ptr<WorldObject> object)> game_mapobj_j_clear_rider{
    0x800FFAA0};

// --- Its own data ----------------------------------------------------------------------------------
// where the giant walker puts the carried object down, from its own place
inline constexpr Ptr<Point> giant_drop_offset{0x800C4F10};
inline constexpr Ptr<Point> giant_drop_push{0x800C4F18};  // how it lets the object go, along its own axes
