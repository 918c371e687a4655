// Contact points, springs, ground and collisions: what moves a vehicle.
#pragma once
#include "game/map_objects/map_object.h"

// Adds the springs between the points to their velocity changes.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle, Ptr<Point> changes)> game_mapobj_k_point_springs{
    0x800F6B38};
// Pushes the points by a force at a place of the body.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle, Ptr<ShortVector> force, Ptr<ShortVector> place)>
    game_mapobj_k_apply_push{0x800F9058};

// --- Ground ----------------------------------------------------------------------------------------
// Lifts sunken points onto the ground and counts them.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_ground_contact{0x800F67B4};
// Keeps the points inside the map, with a ripple at its edge.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_keep_in_bounds{0x800F7458};
// The middle between the first two points.
constexpr GameRoutine<void(Ptr<Vehicle> carrier, u32, Ptr<ShortVector> out)> game_mapobj_bounds_read{0x800F87F4};
// Counts points that last touched too steep ground, by side.
constexpr GameRoutine<void(Ptr<Vehicle> carrier, Ptr<Ram<u8>> left, Ptr<Ram<u8>> right, Ptr<Ram<u8>> front,
                           Ptr<Ram<u8>> back)>
    game_mapobj_contact_counts{0x800F8858};

// --- Called by address alone -----------------------------------------------------------------------
// Turns pushes, gravity, friction and drive into motion of the points.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_physics_step{0x800F5CFC};
// Takes, breaks, pushes or runs over what the vehicle touches.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_collide{0x800F7A6C};
// The first mounted weapon has fired: the recoil pushes the vehicle.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_companion_push{0x800F8EC0};
// Keeps it 500 above the ground, as if it stood there.
constexpr GameRoutine<void(Ptr<Hovercraft> floater)> game_mapobj_e_hover{0x800FB56C};
// As for every vehicle.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker)> game_mapobj_g_ground_contact{0x800FBDA0};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<s32>> gravity{0x800BC30C};      // fall of vehicles in a frame, in 64ths; low half used
inline constexpr Ptr<Point> upright_axis{0x800C4628};    // what turn_push.y turns about
inline constexpr Ptr<Point> tilt_axis{0x800C4630};       // what tilt_push turns about, in the body's heading
inline constexpr Ptr<Point> spin_axis{0x800C4BA0};       // about which hovercraft lose their spin
inline constexpr Ptr<Ram<s16>> recoil_spin{0x801173B4};  // turning part of a recoil, 4096 is 1.0
