// What drive and steering do to each class of vehicles, and their turning circles.
#pragma once
#include "battle/map_objects/map_object.h"

// Which share of its type's top speed a speed is; 4096 is all.
s32 speed_ratio(s32 speed, const MapObjectType& type);
// Brings a steering angle back to 0, no further.
s32 toward_zero(s32 angle, s32 step);
// Drive and steering of a car.
void game_car_drive(Ptr<Car> car);
// The turning radius of its kind.
void game_car_turn_radius(Ptr<Car> car);
