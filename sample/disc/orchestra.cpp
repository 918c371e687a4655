/*
 * Makes the sample game's sounds in two ways. Its instruments are short waves and drum sounds,
 * encoded and laid end to end in the pack with a table of where each begins. Its tunes are
 * rendered in full as samples, from three voices and an echo.
 */
#include "sample/disc/orchestra.h"

#include "tools/sound/recording.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

// Two blocks of 28 samples, the block size of the sound processor's ADPCM, so a cycle ends where a
// block does.
constexpr int kCycle = 56;

Wave cycle(std::initializer_list<double> overtones) {
    Wave wave(kCycle);
    for (int i = 0; i < kCycle; i++) {
        // Counted up before use, so the first strength belongs to the fundamental. At i = 14 it is
        // a quarter through its cycle, while the fourth has finished one. A strength of 0 leaves
        // that overtone out, as in the bell.
        int harmonic = 0;
        for (double strength : overtones) wave[i] += strength * tone(double(++harmonic * i) / kCycle);
    }
    return wave;
}

// --- The orchestra ---------------------------------------------------------------------------------------
constexpr Voice kLead = {{0.70, 0.16, 0.10, 0.02}, 0.45, 0.26, 0.20};
constexpr Voice kStrings = {{0.60, 0.30, 0.15, 0.08}, 0.22, 0.09, 0.15};
constexpr Voice kLow = {{0.60, 0.45, 0.20, 0.10}, 0.40, 0.24, 0.24};

}  // namespace

void make_instruments(Pack& pack) {
    // The place in this list is the instrument's number in sound_at.
    const std::vector<std::uint8_t> sounds[kInstruments] = {
        encode_samples(cycle({0.75, 0.12, 0.08}), true),                // flute
        encode_samples(cycle({0.50, 0.25, 0.12, 0.08, 0.05}), true),    // harp
        encode_samples(cycle({0.45, 0.30, 0.15, 0.08}), true),          // bass
        encode_samples(cycle({0.55, 0, 0.05, 0.25, 0, 0, 0.1}), true),  // bell
        encode_samples(drum(4000, 190, 42, 0.02), false),               // drum
        encode_samples(drum(3600, 260, 150, 0.75), false),              // snare
        encode_samples(drum(900, 3000, 2500, 0.85), false),             // tick
    };
    std::uint32_t at = 0;
    for (int i = 0; i < kInstruments; i++) {
        // Checked before the copy, which would otherwise run past the end of pack.sound.
        if (at + sounds[i].size() > kSoundBytes) std::abort();
        pack.sound_at[i] = at;
        std::copy(sounds[i].begin(), sounds[i].end(), pack.sound + at);
        at += std::uint32_t(sounds[i].size());
    }
}

std::vector<std::int16_t> play_tune(const Tune& tune, unsigned rate, double seconds_per_step) {
    // One character of the lead is one step, so the lead sets the length of the recording.
    Recording recording(std::strlen(tune.lead), seconds_per_step, rate);
    recording.add(tune.lead, kLead, 24);
    recording.add(tune.harp, kStrings, 24);
    recording.add(tune.bass, kLow, 0);
    // Three steps at any tempo: 0.42 seconds with steps of 0.14.
    recording.echo(seconds_per_step * 3, 0.35);
    return recording.samples();
}
