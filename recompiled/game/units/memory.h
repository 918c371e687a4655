// What a unit's mind remembers: way points, recent hits, and the things that it has chosen.
#pragma once
#include "eng/units/unit.h"
#include "game/blocks/block.h"
#include "game/map_objects/map_object.h"

struct Crate;

inline constexpr Ptr<Point> no_point{0x8010C1D8};  // stands for the last way point when there is none
// goal point of a mind that has none; its y tells it from others
inline constexpr Ptr<Point> no_goal_point{0x8010C1E0};

// Sets other_unit, with a counted reference like all of these.
void game_ref_set_200(Ptr<UnitMind> mind, Ptr<Actor> unit);
// Sets wanted_block.
void game_ref_set_204(Ptr<UnitMind> mind, Ptr<Block> block);
// The newest way point, or no_point.
Ptr<Point> game_point_stack_top(Ptr<UnitMind> mind);
// Takes the newest way point off.
Ptr<Point> game_point_stack_pop(Ptr<Point> out, Ptr<UnitMind> mind);
// Adds a way point. False: there are 16.
bool game_point_stack_push(Ptr<UnitMind> mind, Ptr<Point> point);
// Forgets all way points.
void game_point_stack_clear(Ptr<UnitMind> mind);
// Whether a way point is among them, all 8 bytes alike.
bool game_point_stack_contains(Ptr<UnitMind> mind, Ptr<Point> point);
// Sets target.
void game_ref_set_208(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sum of recent hits, halved for each second since.
s32 game_timed_value_decay(Ptr<UnitMind> mind);
// Adds a hit to the sum, or starts a new one after a second.
void game_timed_value_add(Ptr<UnitMind> mind, s32 amount);
// Sets scenery.
void game_ref_set_248(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets wanted_carrier.
void game_ref_set_228(Ptr<UnitMind> mind, Ptr<MapObject> carrier);
// Sets wanted_crate.
void game_ref_set_220(Ptr<UnitMind> mind, Ptr<Crate> crate);
// Sets attacker.
void game_ref_set_224(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets goal.
void game_ref_set_232(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets goal_point.
void game_set_point_236(Ptr<UnitMind> mind, Ptr<Point> point);
// Sets found_crate.
void game_ref_set_244(Ptr<UnitMind> mind, Ptr<Crate> crate);

// --- Its weapon ------------------------------------------------------------------------------------
// Radius of its shots; 0 without one.
u16 game_control_held_attr(Ptr<UnitMind> mind);
// How far it reaches beyond the hand; 0 without one.
u32 game_control_held_link(Ptr<UnitMind> mind);
