// Two small panels of text over the picture: the frame rate at the top left and, online, the other players' ping at the
// top right.
#pragma once
#include "host/hooks.h"
#include "host/present.h"

#include <string>
#include <vector>

struct NetPings;

void overlay_fps_sample();                                // after every present
const OverlayPiece* overlay_fps_chip(u32 client_height);  // null: none
const OverlayPiece* overlay_ping_chip(u32 client_width, u32 client_height);

struct OverlayLine {
    std::string text;
    u32 colour;  // premultiplied RGBA, red in the low byte
    friend bool operator==(const OverlayLine&, const OverlayLine&) = default;
};
std::vector<OverlayLine> overlay_ping_lines(const NetPings&);

struct FrameRate {
    s64 frames = -1, window_began = 0;  // measured over half a second
    int per_second = -1;                // -1: not measured yet
    s64 frame_time = -1;                // hundredths of a millisecond

    bool sample(s64 now, s64 frequency);  // true: measured anew
};
