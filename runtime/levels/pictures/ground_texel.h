#pragma once
#include "levels/builder/arithmetic.h"
#include "levels/builder/level_view.h"

// What a cell shows `east` and `north` of its south-west corner, both in parts of `side`.
inline u16 ground_texel(const LevelView& view, const CellLook& look, s64 east, s64 north, s64 side) {
    const s64 u = look.u + builder_floor_div(look.east_u * east + look.north_u * north, side);
    const s64 v = look.v + builder_floor_div(look.east_v * east + look.north_v * north, side);
    return builder_ground_texel(view, look.palette, look.page * 256 + u32(u & 255), u32(v & 255));
}
