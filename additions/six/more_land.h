// Turns the open water around a level into land.
#pragma once
#include "host/types.h"

#include <span>
#include <vector>

struct LandGained {
    std::vector<u8> kinds;              // of half-cells, as they are now
    std::vector<s16> models;            // for each corner of the ground: the one that it becomes like, -1: it stays
    std::vector<bool> paved, was_land;  // by cell
    u32 water = 0, gained = 0;          // half-cells
};
LandGained gain_land(std::span<const u8> kinds);  // 128 x 128
