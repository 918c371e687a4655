// A curve through four samples (Catmull-Rom), where the hardware draws a straight line between the two in the middle.
#pragma once
#include "host/types.h"

#include <algorithm>

// What each of the four weighs.
struct CurveWeights {
    static constexpr u32 kSteps = 1024, kBits = 14;
    s32 of[kSteps][4];
};
inline constexpr CurveWeights kCurve = [] {
    CurveWeights weights{};
    for (u32 i = 0; i < weights.kSteps; ++i) {
        const f64 t = f64(i) / weights.kSteps, half = 1 << (weights.kBits - 1);
        s32(&of)[4] = weights.of[i];
        of[0] = s32(half * t * ((2 - t) * t - 1));
        of[2] = s32(half * t * ((4 - 3 * t) * t + 1));
        of[3] = s32(half * t * t * (t - 1));
        of[1] = (1 << weights.kBits) - of[0] - of[2] - of[3];
    }
    return weights;
}();

// `step` of kSteps from the second to the third
inline s16 curve_at(s32 first, s32 second, s32 third, s32 fourth, u32 step) {
    const s32* weight = kCurve.of[step];
    const s32 sum = first * weight[0] + second * weight[1] + third * weight[2] + fourth * weight[3];
    return s16(std::clamp(sum >> kCurve.kBits, -0x8000, 0x7FFF));
}
