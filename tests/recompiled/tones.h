// Sounds with one frequency each, so that a test can hear which of them plays, and where.
#pragma once
#include "console/cpu.h"
#include "console/scheduler.h"
#include "console/sound.h"
#include "host/headless/headless.h"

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

// How strong one frequency is: the amplitude of a sine that holds it alone.
inline double strength(const std::vector<s16>& sound, double hz) {
    double real = 0, imaginary = 0;
    for (std::size_t i = 0; i < sound.size(); ++i) {
        const double angle = 2 * std::numbers::pi * hz * double(i) / 44100;
        const double window = 1 - std::cos(2 * std::numbers::pi * double(i) / double(sound.size()));
        real += window * sound[i] * std::cos(angle);
        imaginary += window * sound[i] * std::sin(angle);
    }
    return 2 * std::hypot(real, imaginary) / double(sound.size());
}
