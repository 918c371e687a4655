// Makes and destroys map objects, class by class.
#pragma once
#include "game/map_objects/map_object.h"

// [28] stored while a vehicle is made or destroyed. Its slots, for tests: 1 destructor, 2 forget, 3 and 4 answer 3, 7
// struck, 13 update, 14 turn radius, 15 engine sound, 16 recoil, 17 aim matrices, 18 clears a word, 19 drive, 20 frame,
// 21 matrix, 22 collide, 23 ground, 24 physics, 25 animate, 26 edge
inline constexpr Ptr<VirtualSlot> vehicle_vtable{0x800C4650};
inline constexpr Ptr<VirtualSlot> car_vtable{0x800C4730};         // [28]
inline constexpr Ptr<VirtualSlot> bike_vtable{0x800C4810};        // [28]
inline constexpr Ptr<VirtualSlot> tank_vtable{0x800C48F0};        // [28]
inline constexpr Ptr<VirtualSlot> plane_vtable{0x800C49E0};       // [28]
inline constexpr Ptr<VirtualSlot> floater_vtable{0x800C4AC0};     // [28]
inline constexpr Ptr<VirtualSlot> hovercraft_vtable{0x800C4BA8};  // [28]
inline constexpr Ptr<VirtualSlot> walker_vtable{0x800C4C90};      // [28]
inline constexpr Ptr<VirtualSlot> gun_turret_vtable{0x800C4D80};  // [20] no slots behind 18
inline constexpr Ptr<VirtualSlot> helicopter_vtable{0x800C4E28};  // [28]
inline constexpr Ptr<VirtualSlot> giant_vtable{0x800C4F20};       // [28]

// Makes a body of contact points that stands still.
constexpr GameRoutine<Ptr<Vehicle>(CpuState&, Ptr<Vehicle> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_k_construct{0x800F5148};
// Destroys a vehicle; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle, u32 flags)> game_mapobj_class_k_destruct{0x800F5364};
// Distances that the springs keep between the points.
constexpr GameRoutine<void(Ptr<Vehicle> vehicle, Ptr<Point> points)> game_mapobj_k_point_distances{0x800F5BE0};
// Makes a car.
constexpr GameRoutine<Ptr<Car>(CpuState&, Ptr<Car> record, u16 id, Ptr<Point> position)> game_mapobj_class_a_construct{
    0x800F95D0};
// Destroys a car; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Car> car, u32 flags)> game_mapobj_class_a_destruct{0x800F9634};
// Makes a bike.
constexpr GameRoutine<Ptr<Car>(CpuState&, Ptr<Car> record, u16 id, Ptr<Point> position)> game_mapobj_class_b_construct{
    0x800F99F0};
// Makes a tank; id 80 gets the weapon that pulls units.
constexpr GameRoutine<Ptr<Tank>(CpuState&, Ptr<Tank> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_c_construct{0x800F9C0C};
// Makes a plane.
constexpr GameRoutine<Ptr<Aircraft>(CpuState&, Ptr<Aircraft> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_d_construct{0x800FA28C};
// Makes a vehicle that floats above the ground.
constexpr GameRoutine<Ptr<Hovercraft>(CpuState&, Ptr<Hovercraft> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_e_construct{0x800FB384};
// Makes a hovercraft.
constexpr GameRoutine<Ptr<Hovercraft>(CpuState&, Ptr<Hovercraft> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_f_construct{0x800FB624};
// Destroys a hovercraft; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Hovercraft> hovercraft, u32 flags)> game_mapobj_class_f_destruct{0x800FB674};
// Makes a walker, which sits.
constexpr GameRoutine<Ptr<Walker>(CpuState&, Ptr<Walker> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_g_construct{0x800FBB58};
// Makes a turret; without seats it works by itself.
constexpr GameRoutine<Ptr<GunTurret>(CpuState&, Ptr<GunTurret> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_h_construct{0x800FCBF0};
// Makes a helicopter.
constexpr GameRoutine<Ptr<Aircraft>(CpuState&, Ptr<Aircraft> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_i_construct{0x800FD658};
// Makes the giant walker of level 30, with its weapon.
constexpr GameRoutine<Ptr<GiantWalker>(CpuState&, Ptr<GiantWalker> record, u16 id, Ptr<Point> position)>
    game_mapobj_class_j_construct{0x800FE9D4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a bike; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Car> bike, u32 flags)> game_mapobj_class_b_destruct{0x800F9A44};
// Destroys a tank; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Tank> tank, u32 flags)> game_mapobj_class_c_destruct{0x800F9CE0};
// Destroys a plane; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> plane, u32 flags)> game_mapobj_class_d_destruct{0x800FA364};
// Destroys it; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Hovercraft> floater, u32 flags)> game_mapobj_class_e_destruct{0x800FB40C};
// Destroys a walker; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker, u32 flags)> game_mapobj_class_g_destruct{0x800FBD18};
// Destroys a turret; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<GunTurret> turret, u32 flags)> game_mapobj_class_h_destruct{0x800FCC9C};
// Destroys a helicopter; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Aircraft> helicopter, u32 flags)> game_mapobj_class_i_destruct{0x800FD70C};
// Destroys it: lets go of its load and cries.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant, u32 flags)> game_mapobj_class_j_destruct{0x800FEB9C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> plane_shape_offset{0x800C49D0};
inline constexpr Ptr<Point> walker_shape_offset{0x800C4C88};
inline constexpr Ptr<Point> giant_shape_offset{0x800C4F08};
