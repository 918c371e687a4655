// The last step of a frame: the game's picture scaled into the window, what lies over it, the screenshot, the present.
// Every call shows one frame, waits for its moment and lets the input poll run.
#pragma once
#include "host/picture_fit.h"
#include "host/platform.h"

#include <array>

// A picture over the game's picture. `generation` changes whenever the pixels do.
struct OverlayPiece {
    const u32* pixels;  // premultiplied RGBA, red in the low byte, rows tightly packed
    s32 x, y;           // in the client area
    u32 width, height;
    u64 generation;
};

// All that lies over the picture this frame, in drawing order; null where there is nothing.
using Overlays = std::array<const OverlayPiece*, 15>;
Overlays present_overlays(Size client);

// What every present begins and ends with, whoever draws.
void present_begin(Size client);  // the settings that follow the window's size
void present_end();               // the frame is counted

// A picture in memory: RGBA, `pitch` pixels a row. `drawn` is false for a blanked display.
void platform_present_pixels(const u32* pixels, u32 width, u32 height, u32 pitch, bool drawn);
void platform_present_fmv_picture(const u32* pixels, u32 width, u32 height, u32 pitch, bool drawn);  // maybe a movie's
void platform_frame_without_present();
void platform_present_again(bool screenshot);  // the last picture, to keep the window alive
s64 platform_take_present_wait();       // counter ticks that presents have waited for the screen since the last call
const char* platform_renderer_label();  // "DX11"
int platform_vram_mb();                 // -1: unknown
int platform_gpu_time_average();        // microseconds, -1: unknown

// Where a picture of `width` x `height` lies in the window, by the aspect setting.
PictureSize platform_picture_size(u32 client_width, u32 client_height, u32 width, u32 height);
