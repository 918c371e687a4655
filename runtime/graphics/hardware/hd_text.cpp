#include "graphics/hardware/hd_text.h"

#include "graphics/hooks.h"
#include "host/log.h"
#include "host/settings.h"

#include <algorithm>

namespace {
constexpr s32 kTexel = 12, kGap = 8, kFirstHeight = 1024, kMargin = 64;
}

u32 letter_palette(const LanguageGlyph& glyph) {
    u32 palette = glyph.rim | u32(glyph.face) << 4;
    if (glyph.has_gradient)
        palette |= 1 << 16 | u32(glyph.gradient_first) << 8 | u32(glyph.gradient_last - glyph.gradient_first) << 12;
    return palette;
}

void LetterAtlas::create() {
    if (!settings.hd_text) return;
    if (device_.create_letter_atlas(kFirstHeight)) height_ = kFirstHeight;
    reset();
}

void LetterAtlas::reset() {
    if (height_) device_.clear_letter_atlas();
    cells_.clear();
    shelves_.clear();
    next_y_ = 0;
}

std::optional<u32> LetterAtlas::cell(s32 index, const LanguageGlyph& glyph) {
    if (!height_) return {};
    if (device_.targets.scale == 1 && !glyph.redrawn_width) return {};  // its texels are sharper there
    if (std::size_t(index) >= cells_.size()) cells_.resize(std::size_t(index) + 1, -1);
    if (cells_[std::size_t(index)] < 0) {
        const s32 width = (glyph.redrawn_width ? glyph.redrawn_width : glyph.width) * kTexel + 2 * kTexel;
        const s32 height = (glyph.redrawn_width ? glyph.redrawn_height : glyph.height) * kTexel + 2 * kTexel;
        std::optional<VramRect> place = alloc(width, height);
        if (!place) {
            renderer_.flush();
            reset();
            cells_.resize(std::size_t(index) + 1, -1);
            place = alloc(width, height);
        }
        if (!place) return {};
        draw(glyph, *place);
        cells_[std::size_t(index)] = s32(atlas_place(place->x, place->y));
        if (settings.log_level >= 2)
            log_printf("hd text: letter %d (%dx%d texels) at %d,%d\n", index, glyph.width, glyph.height, place->x,
                       place->y);
    }
    return u32(cells_[std::size_t(index)]);
}

std::optional<VramRect> LetterAtlas::alloc(s32 width, s32 height) {
    for (Shelf& shelf : shelves_)
        if (shelf.height == height && shelf.used + width <= kLetterAtlasWidth) {
            const VramRect cell{shelf.used, shelf.y, width, height};
            shelf.used += width + kGap;
            return cell;
        }
    if (width > kLetterAtlasWidth) return {};
    make_room(height);
    if (height_ < next_y_ + height + (height_ < 4096 ? kMargin : 0)) return {};
    shelves_.push_back({next_y_, height, width + kGap});
    next_y_ += height + kGap;
    return VramRect{0, shelves_.back().y, width, height};
}

void LetterAtlas::make_room(s32 height) {
    while (height_ < most_height_ && height_ < next_y_ + height + kMargin) {
        renderer_.flush();
        const s32 wanted = std::min(most_height_, 2 * height_);
        if (device_.create_letter_atlas(wanted)) height_ = wanted;
        else most_height_ = height_;
    }
}

void LetterAtlas::draw(const LanguageGlyph& glyph, const VramRect& cell) {
    std::vector<u32> pixels(std::size_t(cell.width * cell.height));
    if (lang_render_variant_glyph(glyph, pixels.data(), cell.width, cell.height))
        return device_.upload_letter(cell, pixels.data());
    pixels.assign(kLetterFieldsPitch * kLetterFieldsRows, 0);
    lang_render_glyph(glyph, pixels.data(), kLetterFieldsPitch);
    device_.draw_letter(cell, pixels, glyph.outline);
}
