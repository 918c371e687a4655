// Makes and destroys map objects, class by class.
#pragma once
#include "battle/map_objects/map_object.h"
#include "console/image_tables.h"

// Stored while a vehicle is made or destroyed. Its slots, for tests: 1 destructor, 2 forget, 3 and 4 answer 3, 7
// struck, 13 update, 14 turn radius, 15 engine sound, 16 recoil, 17 aim matrices, 18 clears a word, 19 drive, 20 frame,
// 21 matrix, 22 collide, 23 ground, 24 physics, 25 animate, 26 edge
inline constexpr auto vehicle_vtable = method_table<kGame, 0x800C4650, 28>;
inline constexpr auto car_vtable = method_table<kGame, 0x800C4730, 28>;
inline constexpr auto bike_vtable = method_table<kGame, 0x800C4810, 28>;
inline constexpr auto tank_vtable = method_table<kGame, 0x800C48F0, 28>;
inline constexpr auto plane_vtable = method_table<kGame, 0x800C49E0, 28>;
inline constexpr auto floater_vtable = method_table<kGame, 0x800C4AC0, 28>;
inline constexpr auto hovercraft_vtable = method_table<kGame, 0x800C4BA8, 28>;
inline constexpr auto walker_vtable = method_table<kGame, 0x800C4C90, 28>;
inline constexpr auto gun_turret_vtable = method_table<kGame, 0x800C4D80, 20>;  // no slots behind 18
inline constexpr auto helicopter_vtable = method_table<kGame, 0x800C4E28, 28>;
inline constexpr auto giant_vtable = method_table<kGame, 0x800C4F20, 28>;

// Makes a car.
Ptr<Car> game_car_construct(CpuState&, Ptr<Car> record, u16 id, Ptr<Point> position);
// Makes a bike.
Ptr<Car> game_bike_construct(CpuState&, Ptr<Car> record, u16 id, Ptr<Point> position);
// Makes a tank; id 80 gets the weapon that pulls units.
Ptr<Tank> game_tank_construct(CpuState&, Ptr<Tank> record, u16 id, Ptr<Point> position);
// Makes a plane.
Ptr<Aircraft> game_plane_construct(CpuState&, Ptr<Aircraft> record, u16 id, Ptr<Point> position);
// Makes a vehicle that floats above the ground.
Ptr<Hovercraft> game_floater_construct(CpuState&, Ptr<Hovercraft> record, u16 id, Ptr<Point> position);
// Makes a hovercraft.
Ptr<Hovercraft> game_hovercraft_construct(CpuState&, Ptr<Hovercraft> record, u16 id, Ptr<Point> position);
// Makes a walker, which sits.
Ptr<Walker> game_walker_construct(CpuState&, Ptr<Walker> record, u16 id, Ptr<Point> position);
// Makes a turret; without seats it works by itself.
Ptr<GunTurret> game_gun_turret_construct(CpuState&, Ptr<GunTurret> record, u16 id, Ptr<Point> position);
// Makes a helicopter.
Ptr<Aircraft> game_helicopter_construct(CpuState&, Ptr<Aircraft> record, u16 id, Ptr<Point> position);
// Makes the giant walker of level 30, with its weapon.
Ptr<GiantWalker> game_giant_construct(CpuState&, Ptr<GiantWalker> record, u16 id, Ptr<Point> position);
