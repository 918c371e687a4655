// What a unit's mind remembers: way points, recent hits, and the things that it has chosen.
#pragma once
#include "eng/units/unit.h"
#include "game/blocks/block.h"
#include "game/map_objects/map_object.h"

struct Crate;

// Sets other_unit, with a counted reference like all of these.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Actor> unit)> game_ref_set_200{0x800CAEA8};
// Sets wanted_block.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Block> block)> game_ref_set_204{0x800CAEFC};
// The newest way point, or no_point.
constexpr GameRoutine<Ptr<Point>(Ptr<UnitMind> mind)> game_point_stack_top{0x800CB254};
// Takes the newest way point off.
constexpr GameRoutine<Ptr<Point>(Ptr<Point> out, Ptr<UnitMind> mind)> game_point_stack_pop{0x800CB280};
// Adds a way point. False: there are 16.
constexpr GameRoutine<bool(Ptr<UnitMind> mind, Ptr<Point> point)> game_point_stack_push{0x800CB2F0};
// Forgets all way points.
constexpr GameRoutine<void(Ptr<UnitMind> mind)> game_point_stack_clear{0x800CB334};
// Whether a way point is among them, all 8 bytes alike.
constexpr GameRoutine<bool(Ptr<UnitMind> mind, Ptr<Point> point)> game_point_stack_contains{0x800CB340};
// Sets target.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<WorldObject> object)> game_ref_set_208{0x800CB3E4};
// Sum of recent hits, halved for each second since.
constexpr GameRoutine<s32(Ptr<UnitMind> mind)> game_timed_value_decay{0x800CB438};
// Adds a hit to the sum, or starts a new one after a second.
constexpr GameRoutine<void(Ptr<UnitMind> mind, s32 amount)> game_timed_value_add{0x800CB494};
// Sets scenery.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<WorldObject> object)> game_ref_set_248{0x800CB4D4};
// Sets wanted_carrier.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<MapObject> carrier)> game_ref_set_228{0x800CB528};
// Sets wanted_crate.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Crate> crate)> game_ref_set_220{0x800CB57C};
// Sets attacker.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<WorldObject> object)> game_ref_set_224{0x800CB5D0};
// Sets goal.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<WorldObject> object)> game_ref_set_232{0x800CB624};
// Sets goal_point.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Point> point)> game_set_point_236{0x800CB678};
// Sets found_crate.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Crate> crate)> game_ref_set_244{0x800CB690};

// --- Called by address alone -----------------------------------------------------------------------
// Radius of its weapon's shots; 0 without one.
constexpr GameRoutine<u16(Ptr<UnitMind> mind)> game_control_held_attr{0x800CB20C};
// How far its weapon's muzzle reaches; 0 without one.
constexpr GameRoutine<u32(Ptr<UnitMind> mind)> game_control_held_link{0x800CB6E4};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> no_point{0x8010C1D8};  // stands for the last way point when there is none
// goal point of a mind that has none; its y tells it from others
inline constexpr Ptr<Point> no_goal_point{0x8010C1E0};
