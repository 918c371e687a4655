// The level builder counts in whole numbers and draws from one known generator, so that every machine of an online game
// builds the same level and sees the same pictures.
#pragma once
#include "host/types.h"

#include <array>
#include <random>

s64 builder_floor_div(s64 a, s64 b);  // rounded down; b is positive
s64 builder_div_round(s64 a, s64 b);  // to the nearest, a half to the even number; Fail: b is 0
s64 builder_isqrt(s64 n);             // rounded down; n is not negative
s64 builder_hypot(s64 a, s64 b);      // to the nearest; Fail: beyond a thousand million

constexpr s64 kBuilderOne = 16384;  // 1.0 in sines and matrices
s64 builder_sin(s64 angle);         // 4096 units are a turn

using BuilderVector = std::array<s64, 3>;
using BuilderMatrix = std::array<BuilderVector, 3>;  // its rows: what each axis becomes
BuilderVector builder_rotate(const BuilderMatrix& matrix, const BuilderVector& vector);

// Colours as the console has them: five bits each of red, green and blue, from the lowest.
constexpr s64 builder_channel5(u32 colour, u32 channel) { return colour >> 5 * channel & 31; }
constexpr s64 builder_luma(u32 colour) {  // up to 31000
    return 299 * builder_channel5(colour, 0) + 587 * builder_channel5(colour, 1) + 114 * builder_channel5(colour, 2);
}
constexpr s64 builder_luma8(u32 colour) { return 8 * builder_luma(colour); }

using BuilderRandom = std::mt19937;
BuilderRandom builder_random_seed(u32 key);
u32 builder_randbelow(BuilderRandom& random, u64 n);  // Fail: n is 0 or beyond 32 bits
s64 builder_randrange_step(BuilderRandom& random, s64 start, s64 stop, s64 step);
