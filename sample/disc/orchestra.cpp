#include "sample/disc/orchestra.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

using Wave = std::vector<double>;  // -1 to 1

// The same on every machine, which the library's functions do not promise.
double tone(double turns) {
    const double x = 2 * (turns - int(turns)) - 1, arc = 4 * x * (1 - (x < 0 ? -x : x));
    return -(0.775 * arc + 0.225 * arc * (arc < 0 ? -arc : arc));
}
double noise(std::uint32_t& seed) {
    seed = seed * 1664525 + 1013904223;
    return double(std::int32_t(seed)) / 2147483648.0;
}
double power(double base, int exponent) {
    double result = 1;
    while (exponent-- > 0) result *= base;
    return result;
}

// --- Sound-processor samples: blocks of 28 samples in 16 bytes ---------------------------------------
constexpr int kBlock = 28, kCycle = 56;

struct Encoder {
    int previous = 0, before = 0;

    // The filter and shift that come nearest to the block's samples.
    void block(const double* wave, int filters, std::uint8_t flags, std::uint8_t* out) {
        constexpr int kFilter[5][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
        double least = 1e300;
        Encoder best = *this;
        for (int filter = 0; filter < filters; filter++)
            for (int shift = 0; shift <= 12; shift++) {
                Encoder trial = *this;
                std::uint8_t bytes[16] = {std::uint8_t(filter << 4 | shift), flags};
                double error = 0;
                for (int i = 0; i < kBlock; i++) {
                    const int wanted = int(wave[i] * 30000);
                    const auto& [near, far] = kFilter[filter];
                    const int guess = (trial.previous * near + trial.before * far + 32) >> 6;
                    const int unit = 1 << (12 - shift);
                    const int rounded = wanted - guess + (wanted >= guess ? unit / 2 : -unit / 2);
                    const int nibble = std::clamp(rounded / unit, -8, 7);
                    const int sample = std::clamp(nibble * unit + guess, -32768, 32767);
                    error += double(sample - wanted) * (sample - wanted);
                    trial.before = std::exchange(trial.previous, sample);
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

std::vector<std::uint8_t> encode(Wave wave, bool loop) {
    wave.resize((wave.size() + kBlock - 1) / kBlock * kBlock);
    const std::size_t blocks = wave.size() / kBlock;
    std::vector<std::uint8_t> bytes(blocks * 16);
    Encoder encoder;
    for (std::size_t i = 0; i < blocks; i++) {
        const bool first = i == 0, last = i + 1 == blocks;
        const int flags = (last ? (loop ? kLoopEnd | kRepeat : kLoopEnd) : 0) | (first && loop ? kLoopStart : 0);
        // A loop begins without memory of the samples before, so that every turn sounds alike.
        encoder.block(&wave[i * kBlock], first ? 1 : 5, std::uint8_t(flags), &bytes[i * 16]);
    }
    return bytes;
}

Wave cycle(std::initializer_list<double> overtones) {
    Wave wave(kCycle);
    for (int i = 0; i < kCycle; i++) {
        int harmonic = 0;
        for (double strength : overtones) wave[i] += strength * tone(double(++harmonic * i) / kCycle);
    }
    return wave;
}

Wave drum(int samples, double start, double end, double noisiness) {  // at 22050 Hz
    Wave wave(samples);
    std::uint32_t seed = 1;
    double phase = 0;
    for (int i = 0; i < samples; i++) {
        const double left = 1 - double(i) / samples;
        phase += (end + (start - end) * left * left * left) / 22050;
        wave[i] = left * left * ((1 - noisiness) * tone(phase) + noisiness * noise(seed));
    }
    return wave;
}

// --- The orchestra ---------------------------------------------------------------------------------------
struct Voice {
    double overtones[4];
    double fade;  // seconds until half is left
    double left, right;
};
constexpr Voice kLead = {{0.70, 0.16, 0.10, 0.02}, 0.45, 0.26, 0.20};
constexpr Voice kStrings = {{0.60, 0.30, 0.15, 0.08}, 0.22, 0.09, 0.15};
constexpr Voice kLow = {{0.60, 0.45, 0.20, 0.10}, 0.40, 0.24, 0.24};

int note_of(char sign) { return sign <= '9' ? sign - '0' : sign - 'a' + 10; }

struct Recording {
    unsigned rate;
    double step;
    Wave left, right;

    void add(const char* part, const Voice& voice, int lowest) {
        const double fade = 1 - 0.693 / (voice.fade * rate);
        for (std::size_t at = 0; part[at]; at++) {
            if (part[at] == '.') continue;
            std::size_t steps = 1;
            while (part[at + steps] == '.') steps++;
            const double pitch = 55 * power(1.0594630943592953, lowest + note_of(part[at]));
            const std::size_t start = std::size_t(double(at) * step * rate);
            const std::size_t ring = std::size_t((double(steps) + 1.5) * step * rate);
            double loud = 1;
            for (std::size_t i = 0; i < ring; i++, loud *= fade) {
                const double turns = pitch * double(i) / rate;
                const double edge = std::min({1.0, double(i) / 200, double(ring - i) / 2000});
                double sound = 0;
                for (int k = 0; k < 4; k++) sound += voice.overtones[k] * tone(turns * (k + 1));
                put(start + i, sound * loud * edge * voice.left, sound * loud * edge * voice.right);
            }
        }
    }
    void put(std::size_t at, double l, double r) {  // the end rings on into the beginning: tracks are repeated
        left[at % left.size()] += l;
        right[at % right.size()] += r;
    }
    // Each side hears the other a little later, and again.
    void echo(double seconds, double strength) {
        const std::size_t delay = std::size_t(seconds * rate);
        for (std::size_t i = delay; i < left.size(); i++) {
            left[i] += strength * right[i - delay];
            right[i] += strength * left[i - delay];
        }
    }
};

}  // namespace

void make_instruments(Pack& pack) {
    const std::vector<std::uint8_t> sounds[kInstruments] = {
        encode(cycle({0.75, 0.12, 0.08}), true),                // flute
        encode(cycle({0.50, 0.25, 0.12, 0.08, 0.05}), true),    // harp
        encode(cycle({0.45, 0.30, 0.15, 0.08}), true),          // bass
        encode(cycle({0.55, 0, 0.05, 0.25, 0, 0, 0.1}), true),  // bell
        encode(drum(4000, 190, 42, 0.02), false),               // drum
        encode(drum(3600, 260, 150, 0.75), false),              // snare
        encode(drum(900, 3000, 2500, 0.85), false),             // tick
    };
    std::uint32_t at = 0;
    for (int i = 0; i < kInstruments; i++) {
        if (at + sounds[i].size() > kSoundBytes) std::abort();
        pack.sound_at[i] = at;
        std::copy(sounds[i].begin(), sounds[i].end(), pack.sound + at);
        at += std::uint32_t(sounds[i].size());
    }
}

std::vector<std::int16_t> play_tune(const Tune& tune, unsigned rate, double seconds_per_step) {
    const std::size_t frames = std::size_t(double(std::strlen(tune.lead)) * seconds_per_step * rate);
    Recording recording{rate, seconds_per_step, Wave(frames), Wave(frames)};
    recording.add(tune.lead, kLead, 24);
    recording.add(tune.harp, kStrings, 24);
    recording.add(tune.bass, kLow, 0);
    recording.echo(seconds_per_step * 3, 0.35);
    std::vector<std::int16_t> samples;
    samples.reserve(frames * 2);
    for (std::size_t i = 0; i < frames; i++)
        for (double value : {recording.left[i], recording.right[i]})
            samples.push_back(std::int16_t(std::clamp(value, -1.0, 1.0) * 32000));
    return samples;
}
