// Contact points, springs, ground and collisions: what moves a vehicle.
#pragma once
#include "battle/map_objects/map_object.h"

#include <initializer_list>

inline constexpr Ptr<Ram<s32>> gravity{0x800BC30C};  // fall of vehicles in a frame, in 64ths; low half used

// Takes the body's turning about some axes out of the motion of its points.
void vehicle_stop_spin(Vehicle& vehicle, std::initializer_list<Vector> axes);
// Keeps the points inside the map, with a ripple at its edge.
void game_vehicle_stay_on_map(Ptr<Vehicle> vehicle);
// The middle between the first two points.
void game_vehicle_front(Ptr<Vehicle> carrier, u32, Ptr<ShortVector> out);
// Counts points that last touched too steep ground, by side.
void game_vehicle_count_steep_points(Ptr<Vehicle> carrier, Ptr<Ram<u8>> left, Ptr<Ram<u8>> right, Ptr<Ram<u8>> front,
                                     Ptr<Ram<u8>> back);
