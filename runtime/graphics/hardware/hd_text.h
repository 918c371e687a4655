// The game's letters drawn smoothly, from an atlas with 12 pixels for each of their texels. A letter gets its cell the
// first time it is drawn.
#pragma once
#include "graphics/hardware/hw_device.h"
#include "graphics/renderer.h"

#include <optional>

// A letter as the language code knows it. `rim` and `face` are entries of its colour table.
struct LanguageGlyph {
    u8 width, height;  // texels
    u8 rim, face;
    u8 outline;  // its width in texels
    u8 character;
    u8 redrawn_width, redrawn_height;  // when a letter of another font takes its place, with room for an outline
    u8 advance;                        // of that one, in its own pixels
    u8 pixel_width, pixel_height;      // how large those are, in quarters of the game's
    u8 capital, blank;                 // how high the game's capitals and how wide its blanks are
    u8 has_gradient, gradient_first, gradient_last;
    std::vector<u8> texels;
    u16 colours[16];
};

class LetterAtlas {
public:
    LetterAtlas(HwDevice& device, Renderer& renderer) : device_(device), renderer_(renderer) {}

    void create();                                             // nothing without the setting `hd_text`
    std::optional<u32> cell(s32 index, const LanguageGlyph&);  // none: it is drawn from its texels

private:
    struct Shelf {
        s32 y, height, used;
    };
    void reset();
    std::optional<VramRect> alloc(s32 width, s32 height);
    void make_room(s32 height);
    void draw(const LanguageGlyph&, const VramRect& cell);

    HwDevice& device_;
    Renderer& renderer_;
    s32 height_ = 0, most_height_ = 4096;  // no height: there is no atlas
    std::vector<s32> cells_;               // by the letter's index, -1: not drawn yet
    std::vector<Shelf> shelves_;
    s32 next_y_ = 0;
};

// Which colours of its table the letter is drawn with: GpuVertex::window.
u32 letter_palette(const LanguageGlyph&);
