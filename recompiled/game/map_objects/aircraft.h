// Planes and helicopters in the air, and how they turn back at the map's edge.
#pragma once
#include "game/map_objects/map_object.h"

// How to change a turn so that it ends at the wanted angle.
constexpr GameRoutine<s16(Ptr<MapObject>, s16 rate, s16 error, s16 acceleration, s16 limit)> game_steer_ratio{
    0x800F3740};
// Takes the spin out of the points' motion.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> plane)> game_mapobj_d_points_align{0x800FAE74};
// Steers it back over the map.
constexpr GameRoutine<void(Ptr<Aircraft> plane)> game_mapobj_d_edge_turn{0x800FB1D8};
// As game_mapobj_d_points_align.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> helicopter)> game_mapobj_i_points_align{0x800FE4F8};
// As game_mapobj_d_edge_turn, with other control bits.
constexpr GameRoutine<void(Ptr<Aircraft> helicopter)> game_mapobj_i_edge_turn{0x800FE85C};

// --- Planes ----------------------------------------------------------------------------------------
// A frame in the air: thrust, drag, lift, bank and pitch.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> plane)> game_mapobj_d_step{0x800FA4F4};

// --- Helicopters -----------------------------------------------------------------------------------
// A frame in the air: thrust, hovering, damping, bank and pitch.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> helicopter)> game_mapobj_i_step{0x800FD8A4};

// --- Called by address alone -----------------------------------------------------------------------
// Drives like a car on the ground, else flies.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> plane)> game_mapobj_d_update{0x800FA3B8};
// Landing gear by height, propeller by thrust.
constexpr GameRoutine<void(Ptr<Aircraft> plane)> game_mapobj_d_spin_step{0x800FAD70};
// Notes over which edge of the map it flies.
constexpr GameRoutine<void(Ptr<Aircraft> plane)> game_mapobj_d_edge_check{0x800FB0E0};
// The turning radius at its speed and bank.
constexpr GameRoutine<void(Ptr<Aircraft> plane)> game_mapobj_d_turn_radius{0x800FB290};
// Takes off, and drives like a car or flies.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> helicopter)> game_mapobj_i_update{0x800FD760};
// Landing gear by height; the rotor runs at full speed.
constexpr GameRoutine<void(Ptr<Aircraft> helicopter)> game_mapobj_i_spin_step{0x800FE460};
// As game_mapobj_d_edge_check.
constexpr GameRoutine<void(Ptr<Aircraft> helicopter)> game_mapobj_i_edge_check{0x800FE764};
// As game_mapobj_d_turn_radius.
constexpr GameRoutine<void(Ptr<Aircraft> helicopter)> game_mapobj_i_turn_radius{0x800FE914};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> plane_lift{0x800C49D8};            // direction that planes are held up along
inline constexpr Ptr<Point> hover_side{0x800C4E20};            // sideways direction of a hovering helicopter
inline constexpr Ptr<Ram<s16>> plane_lift_factor{0x801173BA};  // 64ths of lift by speed
inline constexpr Ptr<Ram<s16>> aircraft_damping{0x801173BC};   // loss of speed along the upper axis, 4096 is 1.0
