// What a unit's mind remembers: way points, recent hits, and the things that it has chosen.
#pragma once
#include "battle/blocks/block.h"
#include "battle/map_objects/map_object.h"
#include "battle/units/unit.h"

struct Crate;

inline constexpr Ptr<Point> no_point{0x8010C1D8};  // stands for the last way point when there is none
// goal point of a mind that has none; its y tells it from others
inline constexpr Ptr<Point> no_goal_point{0x8010C1E0};

// Sets other_unit, with a counted reference like all of these.
void game_mind_set_other_unit(Ptr<UnitMind> mind, Ptr<Actor> unit);
// Sets wanted_block.
void game_mind_set_wanted_block(Ptr<UnitMind> mind, Ptr<Block> block);
// The newest way point, or no_point.
Ptr<Point> game_way_point_last(Ptr<UnitMind> mind);
// Takes the newest way point off.
Ptr<Point> game_way_point_pop(Ptr<Point> out, Ptr<UnitMind> mind);
// Adds a way point. False: there are 16.
bool game_way_point_push(Ptr<UnitMind> mind, Ptr<Point> point);
// Forgets all way points.
void game_way_points_clear(Ptr<UnitMind> mind);
// Whether a way point is among them, all 8 bytes alike.
bool game_way_points_contain(Ptr<UnitMind> mind, Ptr<Point> point);
// Sets target.
void game_mind_set_target(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sum of recent hits, halved for each second since.
s32 game_mind_recent_hits(Ptr<UnitMind> mind);
// Adds a hit to the sum, or starts a new one after a second.
void game_mind_add_hit(Ptr<UnitMind> mind, s32 amount);
// Sets scenery.
void game_mind_set_scenery(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets wanted_carrier.
void game_mind_set_wanted_carrier(Ptr<UnitMind> mind, Ptr<MapObject> carrier);
// Sets wanted_crate.
void game_mind_set_wanted_crate(Ptr<UnitMind> mind, Ptr<Crate> crate);
// Sets attacker.
void game_mind_set_attacker(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets goal.
void game_mind_set_goal(Ptr<UnitMind> mind, Ptr<WorldObject> object);
// Sets goal_point.
void game_mind_set_goal_point(Ptr<UnitMind> mind, Ptr<Point> point);
// Sets found_crate.
void game_mind_set_found_crate(Ptr<UnitMind> mind, Ptr<Crate> crate);

// --- Its weapon ------------------------------------------------------------------------------------
// Radius of its shots; 0 without one.
u16 game_mind_shot_radius(Ptr<UnitMind> mind);
// How far it reaches beyond the hand; 0 without one.
u32 game_mind_muzzle_reach(Ptr<UnitMind> mind);
