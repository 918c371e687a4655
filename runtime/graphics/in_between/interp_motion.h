// What moves how, once the partners are known. `records` are a frame's matched and unmatched ones in build order, so
// that neighbours belong together more often than not.
#pragma once
#include "graphics/in_between/interp_records.h"

using InterpList = std::span<InterpPrimitive* const>;

void interp_motion_vectors(const InterpFrame& previous, InterpFrame& newest);
void interp_inherit_motion(InterpList records);  // who has no partner moves with its neighbours
void interp_rigid_groups(InterpList records);    // small models that would tear apart move as one

inline f32 upper_median(std::span<f32> values) {  // leaves them in another order
    if (values.empty()) return 0;
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}
