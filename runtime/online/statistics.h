// How an online game goes, for the log: samples since its last report. Times are milliseconds.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <cmath>

struct Samples {
    int count = 0;
    double sum = 0, squares = 0, least = 0, most = 0;

    void add(double sample) {
        least = count ? std::min(least, sample) : sample;
        most = count ? std::max(most, sample) : sample;
        ++count, sum += sample, squares += sample * sample;
    }
    double mean() const { return count ? sum / count : 0; }
    double deviation() const { return count ? std::sqrt(std::max(squares / count - mean() * mean(), 0.0)) : 0; }
};

struct LinkStatistics {  // with another player
    Samples waits;       // of the game for the player's inputs
    Samples spare;       // how long before its frame an input was there
    Samples ahead;       // inputs beyond the frame that is played
    Samples gaps;        // between packets with new inputs
    Samples new_inputs;  // of such a packet
};
