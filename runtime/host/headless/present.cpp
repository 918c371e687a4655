// The present without a screen: the game's picture is kept, and put together with what lies over it when somebody
// looks.
#include "host/present.h"

#include "host/headless/headless.h"
#include "host/pacing.h"
#include "host/pictures.h"

#include <algorithm>
#include <utility>

static Overlays overlays;

static void draw_picture(HeadlessPicture& window) {
    const HeadlessPicture& picture = headless_picture;
    if (picture.pixels.empty()) return;
    const PictureSize size = platform_picture_size(window.width, window.height, picture.width, picture.height);
    const u32 width = std::clamp(u32(size.width), 1u, window.width),
              height = std::clamp(u32(size.height), 1u, window.height);
    const u32 left = (window.width - width) / 2, top = (window.height - height) / 2;
    for (u32 y = 0; y < height; ++y) {
        const u32* from = &picture.pixels[std::size_t(y * picture.height / height) * picture.width];
        u32* to = &window.pixels[std::size_t(top + y) * window.width + left];
        for (u32 x = 0; x < width; ++x) to[x] = from[x * picture.width / width] | 0xFF000000;
    }
}

static u32 blend(u32 below, u32 above) {  // premultiplied
    u32 result = 0;
    for (u32 shift = 0; shift < 32; shift += 8) {
        const u32 value = (above >> shift & 255) + ((below >> shift & 255) * (255 - (above >> 24)) + 127) / 255;
        result |= std::min(value, 255u) << shift;
    }
    return result;
}

static void draw_overlay(HeadlessPicture& window, const OverlayPiece& piece) {
    for (u32 y = 0; y < piece.height; ++y)
        for (u32 x = 0; x < piece.width; ++x) {
            const u32 to_x = u32(piece.x) + x, to_y = u32(piece.y) + y;
            if (to_x >= window.width || to_y >= window.height) continue;
            u32& pixel = window.pixels[std::size_t(to_y) * window.width + to_x];
            pixel = blend(pixel, piece.pixels[std::size_t(y) * piece.width + x]);
        }
}

HeadlessPicture headless_window_picture() {
    const Size client = platform_client_size();
    HeadlessPicture window{client.width, client.height, {}};
    window.pixels.assign(std::size_t(client.width) * client.height, 0xFF000000);
    draw_picture(window);
    for (const OverlayPiece* piece : overlays)
        if (piece) draw_overlay(window, *piece);
    return window;
}

static void present(bool screenshot) {
    ++headless_presents;
    present_begin(platform_client_size());
    overlays = present_overlays(platform_client_size());
    if (screenshot) {
        const HeadlessPicture window = headless_window_picture();
        platform_save_screenshot(window.pixels.data(), window.width, window.height, window.width * 4);
    }
}

static void end_frame() {
    pace_frame_wait();
    platform_pump_and_poll();
}

void platform_present_pixels(const u32* pixels, u32 width, u32 height, u32 pitch, bool drawn) {
    headless_picture.width = width;
    headless_picture.height = height;
    headless_picture.pixels.clear();
    for (u32 y = 0; drawn && y < height; ++y) {
        const u32* row = pixels + std::size_t(y) * pitch;
        headless_picture.pixels.insert(headless_picture.pixels.end(), row, row + width);
    }
    present(platform_screenshot_due());
    present_end();
    end_frame();
}
void platform_present_fmv_picture(const u32* pixels, u32 width, u32 height, u32 pitch, bool drawn) {
    platform_present_pixels(pixels, width, height, pitch, drawn);
}
void platform_frame_without_present() { end_frame(); }
void platform_present_again(bool screenshot) {
    if (headless_presents) present(screenshot);
}

s64 platform_take_present_wait() { return std::exchange(headless_present_wait, 0); }
const char* platform_renderer_label() { return "HEADLESS"; }
int platform_vram_mb() { return -1; }
int platform_gpu_time_average() { return -1; }
