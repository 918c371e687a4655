#include "sdk/maths.h"

#include "graphics/gte.h"

namespace {

// Tables of the game. Those of roots have an entry for each mantissa from 64 to 255.
constexpr Ptr<Ram<s16>> arctangents{0x80032588};  // of n / 1024
constexpr Ptr<Ram<s16>> roots{0x800342C8}, reciprocal_roots{0x800323FC};
constexpr u32 kFirstMantissa = 64;

// A value as mantissa and an even number of leading zeros, so that its root is a table entry and a shift.
struct Mantissa {
    s32 zeros;
    u32 entry;

    explicit Mantissa(s32 value) {
        enum DataRegister { kLeadingBitsOf = 30, kLeadingBits = 31 };
        gte_write_data(kLeadingBitsOf, u32(value));
        zeros = s32(gte_read_data(kLeadingBits)) & ~1;
        entry = u32(zeros < 24 ? value >> (24 - zeros) : value << (zeros - 24)) - kFirstMantissa;
    }
    bool is_zero() const { return zeros == 32; }
};

u32 shifted(u32 value, s32 left) { return left >= 0 ? value << left : value >> -left; }

s32 sdk_sqrt_mantissa(s32 value, Ptr<Ram<s32>> factor, Ptr<Ram<s32>> shift) {
    if (value == 0) return -1;
    const ReciprocalRoot root = reciprocal_root(value);
    *factor = root.factor;
    *shift = root.shift;
    return 1;
}

}  // namespace

u32 sdk_isqrt(s32 value) {
    const Mantissa m(value);
    return m.is_zero() ? 0 : u32(roots[m.entry]) << ((31 - m.zeros) >> 1) >> 12;
}

u32 sdk_sqrt12(s32 value) {
    const Mantissa m(value);
    return m.is_zero() ? 0 : shifted(u32(roots[m.entry]), (19 - m.zeros) >> 1);
}

ReciprocalRoot reciprocal_root(s32 value) {
    const Mantissa m(value);
    return {reciprocal_roots[m.entry], (31 - m.zeros) >> 1 & 31};
}

// n / 1024 of two sides, of which the second is the longer one
static u32 ratio(u32 a, u32 b) { return a < 0x200000 ? (a << 10) / b : a / (b >> 10); }

s32 sdk_atan2(s32 y, s32 x) {
    const u32 height = y < 0 ? 0 - u32(y) : u32(y), width = x < 0 ? 0 - u32(x) : u32(x);
    if (height == 0 && width == 0) return 0;
    s32 angle = height < width ? arctangents[ratio(height, width)] : 1024 - arctangents[ratio(width, height)];
    if (x < 0) angle = 2048 - angle;
    return y < 0 ? -angle : angle;
}

static const TranslatedFunctions functions(kMain, {
    {0x80022B54, translated<sdk_sqrt_mantissa>},
    {0x80022E04, translated<sdk_atan2>},
    {0x80023128, translated<sdk_isqrt>},
    {0x80023430, translated<sdk_sqrt12>},
});
