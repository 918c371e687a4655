// The game's last frames, and between which of them a picture lies.
#pragma once
#include "graphics/in_between/interp_records.h"

struct InterpMoment {
    const InterpFrame* frame;  // the newest, or the one before
    double t;                  // how far the picture has come from the frame before that one; 1: all the way
};

struct InterpHistory {
    InterpFrame building;  // what the game draws now
    InterpFrame finished;  // what it has shown since the last vertical blank
    bool waiting = false;  // there is such a frame
    InterpFrame newest, previous, older;
    int kept = 0;   // of these three
    s64 flips = 0;  // vertical blanks

    void reset();  // the frames' memory is kept: a battle's first ones have no time to ask for it
    void begin_vblank();
    void finish(const GpuDisplayMode&);
    void take();  // the finished frame becomes the newest
    s64 interval() const;
};

// `x` is the moment within the vertical blank's period, 1 at its end.
InterpMoment interp_factor(const InterpHistory&, double x, bool low_latency);
