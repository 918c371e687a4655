// Vectors as the game reckons with them: coordinates are half-words, 4096 is 1.0, and what is too large wraps.
#pragma once
#include "main/geometry.h"

inline Vector short_vector(s32 x, s32 y, s32 z) { return {s16(x), s16(y), s16(z)}; }
inline Vector vector_of(const ShortVector& v) { return {v.x, v.y, v.z}; }
inline Vector way(const ShortVector& from, const ShortVector& to) {
    return short_vector(to.x - from.x, to.y - from.y, to.z - from.z);
}

inline s32 scaled(s32 a, s32 b) { return s32(u32(a) * u32(b)) >> 12; }
inline u32 square(s32 n) { return u32(n) * u32(n); }
inline u32 square(const Vector& v) { return square(v.x) + square(v.y) + square(v.z); }
inline u32 ground_distance_squared(const ShortVector& from, const ShortVector& to) {  // heights do not count
    const Vector v = way(from, to);
    return square(v.x) + square(v.z);
}
inline s32 dot(const Vector& a, const Vector& b) {
    return s32(u32(a.x) * u32(b.x) + u32(a.y) * u32(b.y) + u32(a.z) * u32(b.z)) >> 12;
}
inline Vector cross(const Vector& a, const Vector& b) {
    const auto part = [](s32 p, s32 q, s32 r, s32 s) { return s32(u32(p) * u32(q) - u32(r) * u32(s)) >> 12; };
    return short_vector(part(a.y, b.z, a.z, b.y), part(a.z, b.x, a.x, b.z), part(a.x, b.y, a.y, b.x));
}

inline void store(ShortVector& to, const Vector& v) { to.set(s16(v.x), s16(v.y), s16(v.z)); }
