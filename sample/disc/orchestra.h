// The sounds of the sample game: its instruments for the sound processor, and its tunes played in full for the disc.
#pragma once
#include <cstdint>
#include <vector>

#include "sample/game/assets.h"
#include "sample/game/tunes.h"

void make_instruments(Pack& pack);
std::vector<std::int16_t> play_tune(const Tune& tune, unsigned rate, double seconds_per_step);  // left, right
