// Grain, clouds and soft spots for pictures that are painted by rule. Whole numbers only: every machine makes the same
// disc.
#pragma once
#include "host/types.h"

#include <algorithm>

// By chance, but always the same: 0 to 255.
constexpr int grain(int x, int y, int seed = 0) {
    u32 n = u32(x) * 0x8DA6B343u ^ u32(y) * 0xD8163841u ^ u32(seed) * 0xCB1AB31Fu;
    n = (n ^ n >> 13) * 0x5BD1E995u;
    n = (n ^ n >> 15) * 0x2C1B3C6Du;
    return int(n >> 13 & 255);
}

// Soft patches about `size` texels wide, 0 to 255. They repeat every `period` texels, a multiple of `size`.
constexpr int cloud(int x, int y, int size, int period = 64, int seed = 0) {
    const auto wrap = [&](int at) { return (at % period + period) % period; };
    x = wrap(x), y = wrap(y);
    const auto knot = [&](int column, int row) { return grain(wrap(column * size), wrap(row * size), seed); };
    const auto smooth = [&](int at) { return at * at * (3 * size - 2 * at); };  // of size cubed
    const int column = x / size, row = y / size, whole = size * size * size;
    const int right = smooth(x % size), down = smooth(y % size);
    const auto across = [&](int r) {
        return (knot(column, r) * (whole - right) + knot(column + 1, r) * right) / whole;
    };
    return (across(row) * (whole - down) + across(row + 1) * down) / whole;
}

// The whole part of a root.
constexpr int root(int square) {
    int low = 0, high = 46340;
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        if (middle * middle <= square) low = middle;
        else high = middle - 1;
    }
    return low;
}

// Between two colours 0xRRGGBB: `part` of `whole` of the second.
constexpr u32 mix(u32 from, u32 to, int part, int whole) {
    u32 colour = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int a = int(from >> shift & 255), b = int(to >> shift & 255);
        colour |= u32(std::clamp(a + (b - a) * part / whole, 0, 255)) << shift;
    }
    return colour;
}
