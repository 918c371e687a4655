// Roots and angles in whole numbers. A full turn is 4096, and 4096 is 1.0 where a result has 12 binary places.
#pragma once
#include "console/calls.h"

s32 sdk_atan2(s32 y, s32 x);  // -2048 to 2048

// Of values that are not negative
u32 sdk_isqrt(s32 value);
u32 sdk_sqrt12(s32 value);  // 12 binary places, in and out

struct ReciprocalRoot {  // 1 / root = factor >> shift
    s32 factor, shift;
};
ReciprocalRoot reciprocal_root(s32 value);

// As the console divides: by 0 it gives -1, or 1 below 0.
constexpr s32 quotient(s32 dividend, s32 divisor) {
    if (divisor == 0) return dividend >= 0 ? -1 : 1;
    return s32(s64(dividend) / divisor);
}
