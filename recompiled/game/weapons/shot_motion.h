// Thrust, drag and direction of shots.
#pragma once
#include "game/weapons/shot.h"

// Brings a vector to length 4096; a null vector writes nothing.
constexpr GameRoutine<void(u32, u32 x_and_y, s16 z, Ptr<ShortVector> out)> game_vec_normalize{0x801074A4};
// Whether the next move stays on the map; if not, the shot stops there.
constexpr GameRoutine<bool(Ptr<Shot> shot)> game_shot_keep_in_map{0x801079E4};
// Takes a shot out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_leave_world{0x80107B9C};
// Speeds a shot up, to its top speed.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_thrust{0x80107BBC};
// Slows a shot down, to 64; a slower one gets faster.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_brake{0x80107CAC};
// Points a shot where it flies.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_align{0x80107D40};
// Stops a shot: from now on it falls.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_stop{0x80108244};
// Tilt and heading of a vector; out.z mostly stays.
constexpr GameRoutine<void(u32, u32 x_and_y, s16 z, Ptr<ShortVector> out)> game_vec_to_angles{0x801082A8};
// Cross product of two vectors; gives its length.
constexpr GameRoutine<s32(u32, Ptr<ShortVector> a, Ptr<ShortVector> b, Ptr<ShortVector> out)> game_vec_cross{
    0x801086A8};
// Moves a shot's volume to where it is; not that of a bolt.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_sync_shape{0x8010934C};
// Sends a shot off in a direction.
constexpr GameRoutine<void(Ptr<Shot> shot, Ptr<Point> direction, u16 speed)> game_rows_scale_point{0x80109C98};
// Adds the push that a shot gives to what stands at a point.
constexpr GameRoutine<void(Ptr<Shot> shot, Ptr<ShortVector> point, Ptr<ShortVector> push)> game_pool70_heading_setup{
    0x80109D00};

// --- Called by address alone -----------------------------------------------------------------------
// Forgets an object that goes away; without its owner the shot falls.
constexpr GameRoutine<void(Ptr<Shot> shot, Ptr<WorldObject> object)> game_shot_drop_reference{0x801077AC};
