// What is drawn over the game's picture, in pixels of the window: boxes, pixel pictures and texts.
#pragma once
#include "host/pixel_letters.h"
#include "host/present.h"

#include <optional>
#include <string_view>
#include <vector>

// A colour of an overlay, from 0xRRGGBB.
constexpr u32 premultiplied(u32 rgb, u32 alpha = 255) {
    const auto part = [&](u32 shift) { return (rgb >> shift & 0xFF) * alpha / 255; };
    return part(16) | part(8) << 8 | part(0) << 16 | alpha << 24;
}

struct PixelPicture {
    u32 width = 0, height = 0;
    std::vector<u32> pixels;  // as an overlay's
    friend bool operator==(const PixelPicture&, const PixelPicture&) = default;
};

enum class TextLook { plain, outlined };

// Everything lies over what was drawn before; what is outside the canvas is cut off.
class OverlayCanvas {
    std::vector<u32> pixels_;

public:
    OverlayPiece piece{};

    OverlayCanvas() = default;
    OverlayCanvas(const OverlayCanvas&) = delete;  // the piece points into it

    void begin(u32 width, u32 height);  // empty
    void box(s32 x, s32 y, s32 width, s32 height, f32 radius, u32 colour);
    void frame(s32 x, s32 y, s32 width, s32 height, f32 radius, s32 thickness, u32 colour);  // inside the box's edge
    // x and y: of the first capital letter. An outline and its shadow reach 2 of the letters' pixels further.
    void write(const PixelFont&, std::string_view, s32 x, s32 y, u32 scale, u32 colour, TextLook = TextLook::plain);
    void draw(const PixelPicture&, s32 x, s32 y, u32 scale);
    // In the middle of a square, as large as whole steps allow.
    void fit(const PixelPicture&, s32 x, s32 y, u32 square, bool is_grey = false);

private:
    void lay(s32 x, s32 y, u32 colour);
    void lay_block(s32 x, s32 y, u32 size, u32 colour);
};

// An overlay that is drawn anew only when what it shows has changed.
//     static KeptOverlay<Shown> overlay;
//     return overlay.show(Shown{...}, [&](OverlayCanvas& canvas) { canvas.begin(...); ... });
template <class Shown>
class KeptOverlay {
    std::optional<Shown> shown_;
    OverlayCanvas canvas_;

public:
    template <class Draw>
    OverlayPiece* show(const Shown& shown, Draw draw) {
        if (shown_ != shown) {
            draw(canvas_);
            shown_ = shown;
        }
        return &canvas_.piece;
    }
};

// How large a pixel of the display's pictures and letters is: 3 for a picture of 1080 lines.
u32 display_unit(double picture_height);
