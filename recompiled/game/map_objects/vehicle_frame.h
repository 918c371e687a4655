// A vehicle's frame, and how it lies on its contact points.
#pragma once
#include "game/map_objects/map_object.h"

// A vehicle's frame. False: it has exploded and is to be deleted.
constexpr GameRoutine<bool(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_update{0x800F53B8};
// Moves a vehicle that is awake: drive, ground, physics, collisions, edge.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_move_step{0x800F559C};
// Reads what the driver wants into the control bits.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_read_controls{0x800F5764};
// Remembers where the points were, and how low the shape reaches.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_save_previous{0x800F58F0};
// Puts a still vehicle to rest, or wakes it.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_rest_state{0x800F72E0};
// Dust and splashes under fast points. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_ground_effects{0x800F86AC};
// Sets a vehicle of five points upright when it has tipped over.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_upright_check{0x800F9234};

// --- How it lies -----------------------------------------------------------------------------------
// The three angles of a matrix.
constexpr GameRoutine<void(Ptr<MapObject>, Ptr<RotationMatrix> matrix, Ptr<ShortVector> angles)> game_matrix_to_angles{
    0x800F7688};

// --- Called by address alone -----------------------------------------------------------------------
// Matrices that the weapon in use aims by.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_linked_matrix{0x800F59CC};
// Centre, velocity, speed and angles, from the points.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_frame_from_points{0x800F6E34};
// The matrix, from the points.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_mapobj_k_matrix_from_points{0x800F7058};
// Clears a word that nobody reads.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle)> game_mapobj_k_clear_776{0x800F8DF8};
// The matrix of a bike, from its two points.
constexpr GameRoutine<void(CpuState&, Ptr<Car> bike)> game_mapobj_b_orient{0x800F9AC8};
// The matrix of a walker: its heading alone.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker)> game_mapobj_g_orient{0x800FBDC0};
// As game_mapobj_g_orient.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_orient{0x801007E8};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> vehicle_ground_effect_cases{0x800C4638};  // [6] by ground kind
// [8] numbers of the points whose differences give the body's x axis, then its z axis
inline constexpr Ptr<Ram<u8>> axis_points{0x801173AC};
