// Vectors as the game reckons with them: coordinates are half-words, 4096 is 1.0, and what is too large wraps.
#pragma once
#include "sdk/drawing/geometry.h"

inline Vector short_vector(s32 x, s32 y, s32 z) { return {s16(x), s16(y), s16(z)}; }
inline Vector vector_of(const ShortVector& v) { return {v.x, v.y, v.z}; }
inline Vector way(const ShortVector& from, const ShortVector& to) {
    return short_vector(to.x - from.x, to.y - from.y, to.z - from.z);
}

inline Vector operator+(const Vector& a, const Vector& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vector operator-(const Vector& a, const Vector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

inline s32 scaled(s32 a, s32 b) { return s32(u32(a) * u32(b)) >> 12; }
inline Vector scaled(const Vector& v, s32 factor) {
    return {scaled(v.x, factor), scaled(v.y, factor), scaled(v.z, factor)};
}
inline u32 square(s32 n) { return u32(n) * u32(n); }
inline u32 square(const Vector& v) { return square(v.x) + square(v.y) + square(v.z); }
inline u32 ground_distance_squared(const ShortVector& from, const ShortVector& to) {  // heights do not count
    const Vector v = way(from, to);
    return square(v.x) + square(v.z);
}
inline s32 dot(const Vector& a, const Vector& b) {
    return s32(u32(a.x) * u32(b.x) + u32(a.y) * u32(b.y) + u32(a.z) * u32(b.z)) >> 12;
}
inline Vector cross_whole(const Vector& a, const Vector& b) {  // without the 12 binary places
    const auto part = [](s32 p, s32 q, s32 r, s32 s) { return s32(u32(p) * u32(q) - u32(r) * u32(s)); };
    return {part(a.y, b.z, a.z, b.y), part(a.z, b.x, a.x, b.z), part(a.x, b.y, a.y, b.x)};
}
inline Vector cross(const Vector& a, const Vector& b) {
    const Vector whole = cross_whole(a, b);
    return short_vector(whole.x >> 12, whole.y >> 12, whole.z >> 12);
}

inline void store(ShortVector& to, const Vector& v) { to.set(s16(v.x), s16(v.y), s16(v.z)); }
inline void add(ShortVector& to, const Vector& v) { store(to, vector_of(to) + v); }
