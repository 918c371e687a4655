// Planes and helicopters in the air, and how they turn back at the map's edge.
#pragma once
#include "battle/map_objects/map_object.h"

inline constexpr Ptr<Ram<s16>> plane_lift_factor{0x801173BA};  // 64ths of lift by speed
