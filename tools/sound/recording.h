// Music that is written as text and played in full.
//
// A character is a step: 0-9 and a-z are half tones above the part's lowest note, a dot lets the last one ring.
// Drums: k kick, s snare, t tick.
#pragma once
#include "tools/sound/waves.h"

struct Voice {
    double overtones[4];
    double fade;  // seconds until half is left
    double left, right;
};

class Recording {
public:
    Recording(std::size_t steps, double seconds_per_step, unsigned rate);

    void add(const char* part, const Voice& voice, int lowest);  // in half tones from A1 on
    void add_drums(const char* part, double loudness);
    void add_sound(double step, const Wave&, double loudness);
    void echo(double seconds, double strength);  // each side hears the other a little later, and again
    void make_loud();                            // as far as nothing is clipped
    std::vector<std::int16_t> samples() const;   // left, right

private:
    unsigned rate_;
    double step_;
    Wave left_, right_;

    void put(std::size_t at, double left, double right);
};
