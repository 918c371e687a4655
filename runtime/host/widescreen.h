// The wider 3D view: vertices are drawn closer together, and the picture is stretched to the wide screen. What the
// window, the geometry coprocessor and the GPU front end agree on.
#pragma once
#include "host/settings.h"

struct Widescreen {
    // 16.16: how much closer. Follows the window's shape, and is fixed online. The game computes with it, so it changes
    // at vertical blanks only, whether or not a picture is shown.
    s32 factor = 0xC000;
    bool flat_frame = false;  // the game shows no 3D world; the GPU front end tells

    bool on() const { return console_settings().widescreen; }
    bool narrows() const { return on() && factor < 0x10000; }
    bool picture_is_flat() const { return flat_frame && narrows(); }  // then the whole picture is narrowed instead
};
inline Widescreen widescreen;
