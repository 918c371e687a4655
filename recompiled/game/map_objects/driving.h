// What drive and steering do to each class of vehicles, and their turning circles.
#pragma once
#include "game/map_objects/map_object.h"

// Drive and steering of a car.
constexpr GameRoutine<void(Ptr<Car> car)> game_mapobj_a_drive{0x800F9688};
// The turning radius of its kind.
constexpr GameRoutine<void(Ptr<Car> car)> game_mapobj_a_turn_radius{0x800F99A0};
// Drives it and turns it on the spot.
constexpr GameRoutine<void(CpuState&, Ptr<Hovercraft> hovercraft)> game_mapobj_f_drive{0x800FB6C8};
// Takes the spin out of the points' motion.
constexpr GameRoutine<void(CpuState&, Ptr<Hovercraft> hovercraft)> game_mapobj_f_side_damping{0x800FB93C};

// --- Called by address alone -----------------------------------------------------------------------
// Does nothing.
constexpr GameRoutine<void(Ptr<Car>)> game_mapobj_a_empty{0x800F99B4};
// As for a car, but only the first point steers.
constexpr GameRoutine<void(Ptr<Car> bike)> game_mapobj_b_drive{0x800F9A98};
// Drives both tracks, against each other in a turn.
constexpr GameRoutine<void(Ptr<Tank> tank)> game_mapobj_c_drive{0x800F9D34};
// The turning radius at its speed.
constexpr GameRoutine<void(Ptr<Tank> tank)> game_mapobj_c_turn_radius{0x800FA08C};
// Does nothing.
constexpr GameRoutine<void(Ptr<Tank>)> game_mapobj_c_empty{0x800FA114};
// Engine sound, by the speed of the tracks.
constexpr GameRoutine<void(Ptr<Tank> tank)> game_mapobj_c_engine_sound{0x800FA11C};
// As for a hovercraft; its points stay level.
constexpr GameRoutine<void(CpuState&, Ptr<Hovercraft> floater)> game_mapobj_e_drive{0x800FB460};
// Does nothing.
constexpr GameRoutine<void(Ptr<Hovercraft>)> game_mapobj_f_empty{0x800FBB48};
// Does nothing.
constexpr GameRoutine<void(Ptr<Hovercraft>)> game_mapobj_f_empty_2{0x800FBB50};
// As for a hovercraft.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker)> game_mapobj_g_drive{0x800FBD80};
