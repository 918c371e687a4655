/*
 * Makes waves by plain arithmetic and packs them into blocks of 4-bit steps. Struck sounds are
 * mixed from the soft wave and the noise. For packing, a wave is cut into blocks of 28 samples,
 * and the encoder carries the last two decoded samples from one block into the next, so blocks
 * have to be encoded in playing order.
 */
#include "tools/sound/waves.h"

#include <algorithm>
#include <cstring>
#include <utility>

// The same on every machine, which the library's functions do not promise.
double tone(double turns) {
    // The fraction of a turn becomes x from -1 to 1, and `arc` is two parabolas. `turns` must not
    // be negative and has to fit an int.
    const double x = 2 * (turns - int(turns)) - 1, arc = 4 * x * (1 - (x < 0 ? -x : x));
    // Bends the parabolas towards a sine. A quarter turn has x = -0.5 and arc = -1, which gives
    // 0.775 + 0.225 = 1.
    return -(0.775 * arc + 0.225 * arc * (arc < 0 ? -arc : arc));
}
// The seed wraps at 32 bits and is the whole state: the same seed brings the same series.
double noise(std::uint32_t& seed) {
    seed = seed * 1664525 + 1013904223;
    return double(std::int32_t(seed)) / 2147483648.0;
}
// An exponent of 0 or less gives 1.
double power(double base, int exponent) {
    double result = 1;
    while (exponent-- > 0) result *= base;
    return result;
}

Wave drum(int samples, double start, double end, double noisiness, unsigned rate) {
    Wave wave(samples);
    std::uint32_t seed = 1;
    double phase = 0;
    for (int i = 0; i < samples; i++) {
        const double left = 1 - double(i) / samples;
        // The phase is summed up because the pitch changes on the way. The cube makes it fall
        // early: from 190 to 42, half the time leaves an eighth of the way, 60.5.
        phase += (end + (start - end) * left * left * left) / rate;
        wave[i] = left * left * ((1 - noisiness) * tone(phase) + noisiness * noise(seed));
    }
    return wave;
}

// --- Sound-processor samples ---------------------------------------------------------------------------

namespace {

constexpr int kBlock = 28;

// The last two samples as the decoder will have them, not as they were wanted. Guessing from these
// keeps errors from piling up.
struct Encoder {
    int previous = 0, before = 0;

    // The filter and shift that come nearest to the block's samples.
    void block(const double* wave, std::uint8_t flags, std::uint8_t* out) {
        // Weights of the last two samples, in 64ths.
        constexpr int kFilter[5][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
        double least = 1e300;
        Encoder best = *this;
        for (int filter = 0; filter < 5; filter++)
            for (int shift = 0; shift <= 12; shift++) {
                // All 65 pairs start from the state before the block; the winner's state is kept
                // for the next.
                Encoder trial = *this;
                std::uint8_t bytes[16] = {std::uint8_t(filter << 4 | shift), flags};
                double error = 0;
                for (int i = 0; i < kBlock; i++) {
                    const int wanted = int(wave[i] * 30000);
                    const auto& [near, far] = kFilter[filter];
                    const int guess = (trial.previous * near + trial.before * far + 32) >> 6;
                    // Shift 0 makes steps of 4096, shift 12 steps of 1.
                    const int unit = 1 << (12 - shift);
                    // Half a step away from zero, as division cuts towards it. With steps of 16, a
                    // difference of 25 gives 33 / 16 = 2, and -25 gives -2.
                    const int rounded = wanted - guess + (wanted >= guess ? unit / 2 : -unit / 2);
                    const int nibble = std::clamp(rounded / unit, -8, 7);
                    const int sample = std::clamp(nibble * unit + guess, -32768, 32767);
                    error += double(sample - wanted) * (sample - wanted);
                    trial.before = std::exchange(trial.previous, sample);
                    // The earlier sample of a pair goes into the low half of the byte.
                    bytes[2 + i / 2] |= std::uint8_t((nibble & 15) << (i % 2 * 4));
                }
                if (error >= least) continue;
                least = error;
                best = trial;
                std::memcpy(out, bytes, 16);
            }
        *this = best;
    }
};

enum Flags { kLoopEnd = 1, kRepeat = 2, kLoopStart = 4 };

}  // namespace

std::vector<std::uint8_t> encode_samples(Wave wave, bool loop) {
    // Filled up with silence to whole blocks: 30 samples become 56.
    wave.resize((wave.size() + kBlock - 1) / kBlock * kBlock);
    const std::size_t blocks = wave.size() / kBlock;
    std::vector<std::uint8_t> bytes(blocks * 16);
    Encoder encoder;
    // A loop's beginning has to follow its end, which is known after a first turn.
    for (int turn = loop ? 0 : 1; turn < 2; turn++)
        for (std::size_t i = 0; i < blocks; i++) {
            const bool first = i == 0, last = i + 1 == blocks;
            // A loop of one block is both first and last and gets all three flags, 7.
            const int flags = (last ? (loop ? kLoopEnd | kRepeat : kLoopEnd) : 0) | (first && loop ? kLoopStart : 0);
            encoder.block(&wave[i * kBlock], std::uint8_t(flags), &bytes[i * 16]);
        }
    return bytes;
}
