// Places on the part of the map that a lesson has left.
#pragma once
#include "battle/ground/ground.h"
#include "battle/units/unit.h"

inline bool is_on_map(const ShortVector& place) {
    return place.x > map_bounds->min_x && place.x < map_bounds->max_x && place.z > map_bounds->min_z &&
           place.z < map_bounds->max_z;
}

// Scripts name places in 4096ths of where units may be.
struct MapPlace {
    const s32 x, z;

    MapPlace(s32 column, s32 row)
        : x(between(unit_area->min_x, unit_area->max_x, column)), z(between(unit_area->min_z, unit_area->max_z, row)) {}

private:
    static s32 between(s32 from, s32 to, s32 part) { return from + ((to - from) * part >> 12); }
};
