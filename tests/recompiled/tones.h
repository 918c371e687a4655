// Sounds with one frequency each, so that a test can hear which of them plays, and where.
#pragma once
#include "console/cpu.h"
#include "console/scheduler.h"
#include "console/sound/sound.h"
#include "host/headless/headless.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// Samples as the sound chip stores them, 28 in a block of 16 bytes. They hold a sine and, if they loop, go on for ever.
inline std::vector<u8> tone_samples(double hz, double rate, u32 blocks, bool loops = true) {
    const u32 samples = blocks * 28;
    const double cycles = std::round(hz * samples / rate);  // whole ones, so that no click betrays the loop
    std::vector<u8> bytes(blocks * 16);
    for (u32 i = 0; i < samples; ++i) {
        const double sine = std::sin(2 * std::numbers::pi * cycles * i / samples);
        bytes[i / 28 * 16 + 2 + i % 28 / 2] |= u8((std::lround(sine * 7) & 15) << (i % 2 * 4));
    }
    bytes[1] = loops ? 4 : 0;  // where the loop begins
    bytes[blocks * 16 - 15] = loops ? 3 : 1;
    return bytes;
}

struct Heard {
    std::vector<s16> left, right;
};
inline Heard listen(CpuState& cpu, u32 frames) {
    if (!sched_is_armed(kSoundEvent)) sched_arm(kSoundEvent, kSoundPeriod, spu_tick);
    for (headless_sound.clear(); headless_sound.size() < 2 * frames;) cpu_wait(cpu);
    Heard sound;
    for (std::size_t i = 0; i + 1 < headless_sound.size(); i += 2) {
        sound.left.push_back(headless_sound[i]);
        sound.right.push_back(headless_sound[i + 1]);
    }
    return sound;
}

inline s16 loudest(const std::vector<s16>& sound) {
    s16 peak = 0;
    for (const s16 sample : sound) peak = std::max<s16>(peak, s16(std::abs(std::clamp<int>(sample, -32767, 32767))));
    return peak;
}

// Of a sound that has one tone; 0 for silence. Counts how often it rises from well below the middle to well above.
inline double frequency(const std::vector<s16>& sound) {
    const int threshold = loudest(sound) / 4;
    if (threshold < 10) return 0;
    std::size_t first = 0, last = 0, waves = 0;
    bool is_low = false;
    for (std::size_t i = 0; i < sound.size(); ++i) {
        if (sound[i] < -threshold) is_low = true;
        if (sound[i] <= threshold || !is_low) continue;
        is_low = false;
        if (first) ++waves;
        else first = i;
        last = i;
    }
    return waves ? double(waves) * 44100 / double(last - first) : 0;
}
