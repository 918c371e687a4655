// Thrust, drag and direction of shots.
#pragma once
#include "battle/weapons/shot.h"

// Whether the next move stays on the map; if not, the shot stops there.
bool game_shot_stay_on_map(Ptr<Shot> shot);
// Takes a shot out of the world.
void game_shot_leave_world(CpuState&, Ptr<Shot> shot);
// Sets its velocity: a speed in its direction.
void shot_fly(Shot& shot, s32 speed);
// Turns a vector about the upright axis, by the GTE.
Vector turned_aside(const Vector& v, const SineCosine& angle);
// Points it there; a null vector changes nothing.
void shot_point(Shot& shot, const Vector& toward);
// Sets how far it reaches.
void shot_set_radius(Shot& shot, u16 radius);
// From now on it reaches as far as its blast.
void shot_grow_to_blast(Shot& shot);
// Speeds a shot up, to its top speed.
void game_shot_thrust(Ptr<Shot> shot);
// Slows a shot down, to 64; a slower one gets faster.
void game_shot_brake(Ptr<Shot> shot);
// Points a shot where it flies.
void game_shot_align(Ptr<Shot> shot);
// Stops a shot: from now on it falls.
void game_shot_stop(Ptr<Shot> shot);
// Tilt and heading of a vector; out.z mostly stays.
void game_packed_angles(u32, u32 x_and_y, s16 z, Ptr<ShortVector> out);
// Moves a shot's volume to where it is; not that of a bolt.
void game_shot_sync_shape(Ptr<Shot> shot);
// Sends a shot off in a direction.
void game_shot_send_off(Ptr<Shot> shot, Ptr<Point> direction, u16 speed);
// Adds the push that a shot gives to what stands at a point.
void game_shot_add_push(Ptr<Shot> shot, Ptr<ShortVector> point, Ptr<ShortVector> push);
