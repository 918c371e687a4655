#include "levels/builder/arithmetic.h"

#include "levels/bytes.h"

#include <bit>

s64 builder_floor_div(s64 a, s64 b) { return a / b - (a % b < 0); }

s64 builder_div_round(s64 a, s64 b) {
    if (b == 0) throw Fail("a division by zero");
    if (b < 0) a = -a, b = -b;
    const s64 quotient = builder_floor_div(a, b), twice_rest = 2 * (a - b * quotient);
    return quotient + (twice_rest > b || (twice_rest == b && quotient % 2 != 0));
}

s64 builder_isqrt(s64 n) {
    s64 root = 0;
    for (s64 bit = s64(1) << 60; bit; bit /= 4) {
        const bool fits = n >= root + bit;
        if (fits) n -= root + bit;
        root = root / 2 + (fits ? bit : 0);
    }
    return root;
}

s64 builder_hypot(s64 a, s64 b) {
    constexpr s64 kMost = 1'000'000'000;
    if (a == 0 || b == 0) return std::abs(a + b);
    if (std::abs(a) > kMost || std::abs(b) > kMost) throw Fail("a number is out of range");
    const s64 square = a * a + b * b, root = builder_isqrt(square);
    return root + (square - root * root > root);
}

// The sine's power series, in units of 2^-28, up to the power of 13.
s64 builder_sin(s64 angle) {
    constexpr s64 kTurnHalf = 2048, kQuarter = 1024, kTwoPi = 1686629714, kOne = 1 << 28;
    const s64 half = angle & (kTurnHalf - 1);
    const s64 x = (half > kQuarter ? kTurnHalf - half : half) * kTwoPi / 4096, x_squared = x * x / kOne;
    s64 term = x, sum = x;
    for (s64 k = 1; k <= 6; ++k) {
        term = builder_floor_div(-(term * x_squared), (4 * k + 2) * k * kOne);
        sum += term;
    }
    const s64 sine = (sum + 8192) / 16384;
    return angle & kTurnHalf ? -sine : sine;
}

BuilderVector builder_rotate(const BuilderMatrix& matrix, const BuilderVector& vector) {
    BuilderVector turned;
    for (u32 j = 0; j < 3; ++j) {
        const s64 sum = vector[0] * matrix[0][j] + vector[1] * matrix[1][j] + vector[2] * matrix[2][j];
        turned[j] = builder_floor_div(sum + kBuilderOne / 2, kBuilderOne);
    }
    return turned;
}

namespace {

// The generator's own way to start from a key: the standard library starts it from a single number otherwise.
struct KeyedStart {
    using result_type = u32;
    u32 key;

    template <class Word>
    void generate(Word* state, Word* end) const {
        const u32 size = u32(end - state);
        const auto mixed = [&](u32 i, u32 factor) {  // word i, stirred with the one before
            const u32 before = state[i - 1];
            return u32(state[i]) ^ (before ^ before >> 30) * factor;
        };
        state[0] = 19650218;
        for (u32 i = 1; i < size; ++i) state[i] = 0, state[i] = mixed(i, 1812433253) + i;
        u32 i = 1;
        const auto next = [&] {
            if (++i < size) return;
            state[0] = state[size - 1];
            i = 1;
        };
        for (u32 step = 0; step < size; ++step, next()) state[i] = mixed(i, 1664525) + key;
        for (u32 step = 1; step < size; ++step, next()) state[i] = mixed(i, 1566083941) - i;
        state[0] = 0x80000000;
    }
};

}  // namespace

BuilderRandom builder_random_seed(u32 key) {
    KeyedStart start{key};
    return BuilderRandom(start);
}

u32 builder_randbelow(BuilderRandom& random, u64 n) {
    if (n == 0 || n > 0xFFFFFFFF) throw Fail("empty range for randrange()");
    const int unused_bits = 32 - std::bit_width(n);
    for (;;)
        if (const u32 number = u32(random()) >> unused_bits; number < n) return number;
}

s64 builder_randrange_step(BuilderRandom& random, s64 start, s64 stop, s64 step) {
    const s64 count = builder_floor_div(stop - start + step - 1, step);
    return start + step * builder_randbelow(random, count > 0 ? count : 0);
}
