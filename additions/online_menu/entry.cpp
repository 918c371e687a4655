#include "additions/online_menu/entry.h"

#include "battle/drawing/polygons.h"
#include "menus/drawing.h"
#include "menus/frame.h"
#include "menus/images.h"
#include "sys/fonts.h"

#include <algorithm>
#include <span>

// What is drawn first is on top.

namespace {

constexpr u32 kFirstPicture = 266, kSecondPicture = 270, kPictureWidth = 56, kPictureHeight = 36;

struct Place {
    s8 x, y;
};

void box(s32 x, s32 y, s32 width, s32 height, u32 colour, u16 layer) {
    mnu_draw_rect(s16(x), s16(y), s16(width), s16(height), colour, -1, s16(layer));
}

struct Corners {
    u32 upper_left, upper_right, lower_left, lower_right;
};
void shaded_box(s32 x, s32 y, s32 width, s32 height, const Corners& colours, u16 layer) {
    ordering_draw(layer, {kDrawQuad | kDrawShaded | colours.upper_left, packet_pair(x, y),  //
                          colours.upper_right, packet_pair(x + width, y),                   //
                          colours.lower_left, packet_pair(x, y + height),                   //
                          colours.lower_right, packet_pair(x + width, y + height)});
}

// --- Pictures of the game's -----------------------------------------------------------------------------------

bool has_pictures() {
    return std::ranges::all_of(std::array{kFirstPicture, kSecondPicture}, [](u32 number) {
        const MenuImage& image = menu_images[number];
        return image.width == kPictureWidth && image.height == kPictureHeight;
    });
}

struct Part {
    u32 u, v;
    s32 width, height;
};
void draw_part(u32 number, const Part& part, s32 x, s32 y, u16 layer) {
    const MenuImage& image = menu_images[number];
    ordering_draw(layer, {drawing_mode(0, image.page), kDrawBox | kDrawTextured | kPlainColour, packet_pair(x, y),
                          u32(image.clut << 16 | (image.v + part.v) << 8) | (image.u + part.u),
                          packet_pair(part.width, part.height)});
}

// --- What runs between the two ----------------------------------------------------------------------------------

// The left half of an arc, from its end to its top.
constexpr Place kLargeArc[] = {{-18, 0},  {-18, -1}, {-18, -2}, {-18, -3}, {-17, -4}, {-17, -5},  {-16, -5},
                               {-15, -6}, {-15, -7}, {-14, -8}, {-13, -9}, {-11, -9}, {-10, -10}, {-9, -11},
                               {-7, -11}, {-5, -11}, {-4, -12}, {-2, -12}, {0, -12}},
                kSmallArc[] = {{-5, 0}, {-5, -1}, {-5, -2}, {-4, -3}, {-3, -3}, {-2, -4}, {0, -4}};

struct Rgb {
    s32 red, green, blue;
    u32 colour() const { return u32(blue << 16 | green << 8 | red); }
};
constexpr Rgb kStill{112, 112, 112};

// From light blue to white, and on to orange.
Rgb colour_on_arc(s32 point, s32 top) {
    if (point <= top) return {64 + 176 * point / top, 168 + 72 * point / top, 248 - 8 * point / top};
    const s32 after = point - top;
    return {240 + 8 * after / top, 240 - 96 * after / top, 240 - 208 * after / top};
}

struct Dots {
    s32 step, width, height;
};
void draw_arc(std::span<const Place> half, const Dots& dots, s32 x, s32 y, bool moves, u16 layer) {
    const s32 top = s32(half.size()) - 1, points = 2 * top + 1;
    for (s32 point = moves ? s32(*menu_frames % u32(dots.step)) : 0; point < points; point += dots.step) {
        const Place& place = half[std::size_t(std::min(point, points - 1 - point))];
        Rgb rgb = moves ? colour_on_arc(point, top) : kStill;
        if (point < 2 || point > points - 3) rgb = {rgb.red / 2, rgb.green / 2, rgb.blue / 2};
        box(x + (point > top ? -place.x : place.x) - dots.width / 2, y + place.y - dots.height / 2, dots.width,
            dots.height, rgb.colour(), layer);
    }
}

// --- The entry --------------------------------------------------------------------------------------------------

void draw_monitor(s32 x, s32 y, u32 picture, bool is_on) {
    constexpr Corners kCase{0xA8A8A8, 0xA8A8A8, 0x404040, 0x404040};
    constexpr u32 kGlare = 0x282828;
    box(x + 52, y + 41, 4, 1, is_on ? 0x48E848 : 0x484848, kTopLayer);
    ordering_draw(kTopLayer, {drawing_mode(kBlendAdd), kDrawQuad | kDrawBlended | kGlare, packet_pair(x + 17, y + 4),
                              packet_pair(x + 31, y + 4), packet_pair(x + 5, y + 10), packet_pair(x + 5, y + 17)});
    if (has_pictures()) draw_part(picture, {2, 1, 52, 34}, x + 5, y + 4, kTopLayer);
    box(x + 4, y + 3, 54, 36, 0x181818, kTopLayer);
    box(x + 1, y, 60, 1, 0xD8D8D8, kTopLayer);
    shaded_box(x, y, 62, 45, kCase, kTopLayer);
    shaded_box(x + 15, y + 48, 32, 3, kCase, kTopLayer);  // it stands on this
    box(x + 25, y + 45, 12, 3, 0x383838, kTopLayer);
}

// Letters of the title's font, wider and higher.
struct WideLetter {
    const FontHandle& font = **large_font;
    const GlyphRecord& glyph;
    s32 width = 3 * glyph.width / 2, height = 5 * glyph.height / 4;

    explicit WideLetter(char letter) : glyph(font.font->glyph(u8(letter))) {}
    void draw(s32 x, s32 y, u32 command, u32 page) const {
        const u32 left = glyph.u, top = glyph.v, right = std::min(left + glyph.width, 255u),
                  bottom = std::min(top + glyph.height, 255u);
        ordering_draw(kTopLayer, {command, packet_pair(x, y), u32(font.clut << 16) | top << 8 | left,  //
                                  packet_pair(x + width, y), page << 16 | top << 8 | right,            //
                                  packet_pair(x, y + height), bottom << 8 | left,                      //
                                  packet_pair(x + width, y + height), bottom << 8 | right});
    }
};

// Dark, with light around them.
void draw_name(s32 x, s32 y) {
    constexpr u32 kQuad = kDrawQuad | kDrawTextured, kDark = 0x282828, kBlendingBits = 3 << 5;
    constexpr s32 kRoom = 187, kGap = 1;
    constexpr Place kAround[] = {{-2, 0}, {2, 0}, {0, -2},  {0, 2},  {-1, -1}, {1, -1},
                                 {-1, 1}, {1, 1}, {-2, -1}, {2, -1}, {-2, 1},  {2, 1}};
    const WideLetter letters[] = {WideLetter('O'), WideLetter('N'), WideLetter('L'),
                                  WideLetter('I'), WideLetter('N'), WideLetter('E')};
    s32 width = 0;
    for (const WideLetter& letter : letters) width += letter.width;
    const auto write = [&](s32 left, s32 top, u32 command, u32 page) {
        for (const WideLetter& letter : letters) {
            letter.draw(left, top, command, page);
            left += letter.width + kGap;
        }
    };
    const s32 left = x + (kRoom - width) / 2;
    const u32 page = letters[0].font.page & ~kBlendingBits;
    write(left, y, kQuad | kDark, page);
    for (const Place& place : kAround)
        write(left + place.x, y + place.y, kQuad | kDrawBlended | kPlainColour, page | kBlendAdd << 5);
}

}  // namespace

void draw_online_entry(CpuState& cpu, bool is_chosen) {
    constexpr s16 kX = 432, kY = 56;
    if (is_chosen) {
        const StackLocal<MenuPoint> place(cpu);
        place->x = kX;
        place->y = kY;
        mnu_title_draw_frame(place);
    } else {  // half as bright
        mnu_draw_rect(kX, kY, 192, 80, 0, kBlendHalf, kTopLayer);
    }
    draw_name(kX, kY + 56);
    draw_arc(kLargeArc, {6, 4, 2}, kX + 96, kY + 25, is_chosen, kTopLayer);
    draw_monitor(kX + 120, kY + 3, kSecondPicture, is_chosen);
    draw_monitor(kX + 10, kY + 3, kFirstPicture, is_chosen);
    box(kX + 2, kY + 1, 188, 78, 0, kTopLayer);
    box(kX, kY, 192, 80, 0xF8F8F8, kTopLayer);
}

void draw_online_badge() {
    constexpr u32 kLight = 0xF0F0F0;
    constexpr u16 kLayer = kBoxLayer;
    draw_words(*small_font, 56, 37, "ONLINE");
    draw_arc(kSmallArc, {4, 2, 1}, 56, 27, true, kLayer);
    if (has_pictures()) {
        draw_part(kFirstPicture, {10, 14, 22, 15}, 27, 19, kLayer);
        draw_part(kSecondPicture, {17, 13, 22, 15}, 63, 19, kLayer);
        for (const s32 x : {26, 62}) box(x, 18, 24, 17, kLight, kLayer);
    }
    shaded_box(25, 17, 62, 30, {0xC05020, 0x1870E0, 0x702810, 0x084088}, kLayer);
    box(24, 16, 64, 32, kLight, kLayer);
}
