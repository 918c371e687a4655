// Sounds out of nothing, the same on every machine, and their way into the console's sound processor.
#pragma once
#include <cstdint>
#include <vector>

using Wave = std::vector<double>;  // -1 to 1

double tone(double turns);          // a soft wave
double noise(std::uint32_t& seed);  // -1 to 1
double power(double base, int exponent);

// Something that is struck: it falls from one pitch to another and fades. 0 is all tone, 1 all noise.
Wave drum(int samples, double start, double end, double noisiness, unsigned rate = 22050);

// Blocks of 28 samples in 16 bytes.
std::vector<std::uint8_t> encode_samples(Wave wave, bool loop);
