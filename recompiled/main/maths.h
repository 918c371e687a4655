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
