// What is heard in a film: tunes and noises begin with its frames.
#pragma once
#include "tools/disc/disc_builder.h"
#include "tools/sound/waves.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

class FilmScore {
public:
    enum Part { kBox, kPegs, kHarp, kBass, kDrums, kParts };  // music box and xylophone, then what goes along

    explicit FilmScore(int frames);
    void play(Part, int frame, std::string_view tune, int pace);  // a note every so many frames, as in recording.h
    // It lasts one of so many parts of a second, falls from one pitch to another, and is 0 all tone to 1 all noise.
    void strike(double frame, int parts, double start, double end, double noisiness, double loudness);
    void crickets(std::initializer_list<double> frames);
    DiscBuilder::Samples samples() const;  // their last second fades

private:
    struct Noise {
        double frame;
        Wave wave;
        double loudness;
    };
    int frames_;
    std::array<std::string, kParts> notes_;
    std::vector<Noise> noises_;
};
