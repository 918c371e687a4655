/*
 * Keeps 81 words in `backdrop` and draws them behind the view. eng_backdrop_grid_setup has to run
 * first, since it settles what the words mean: sky colours, or in a tutorial glyphs packed as age,
 * x and y. The gradient pass reads them as corner colours and leaves them alone; the glyph pass
 * ages, moves and stores them again at each call. Both draw into kBackdropSlot, while the corner
 * sign and the bars go into slot 0 and don't use the grid.
 */
#include "battle/drawing/backdrop.h"

#include "battle/drawing/polygons.h"
#include "battle/level/content.h"
#include "battle/models/models.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "sys/fonts.h"
#include "sys/match_settings.h"
#include "sys/textures.h"

namespace {

constexpr u32 kPoints = 9;  // in a row, and rows

// --- The sky -----------------------------------------------------------------------------------------

constexpr u32 kBlue = 0xFF0000, kWhite = 0xFFFFFF;

u32 colour_at_ground(u32 level_group) {
    switch (level_group) {
        case 0: return 0x5BFF67;
        case 2: return 0x07B3FF;
        case 4: return 0xFF80FF;
        case 6: return 0x00A600;
        default: return 0;
    }
}

// From blue through white to the level's colour, along a circle: the lower corners stay lighter than the middle.
u32 sky_colour(u32 column, u32 row, u32 at_ground) {
    constexpr s32 kRadius = 420, kWhiteAt = 100, kEnd = 256;
    const s32 x = 80 * s32(column) - 320;
    // `way` runs from 0 to 256. In the middle column x is 0 and height 420, so row 8 reaches 256,
    // the end of the blend. In column 0 x is -320 and height 272, so row 8 gives 165, just 65 of
    // the 156 steps past white.
    const s32 height = s32(sdk_isqrt(kRadius * kRadius - x * x)), way = height * 32 * s32(row) / kRadius;
    const u32 colour = way < kWhiteAt ? eng_colour_lerp(kBlue, kWhite, way, kWhiteAt)
                                      : eng_colour_lerp(kWhite, at_ground, way - kWhiteAt, kEnd - kWhiteAt);
    // The lerp's sum can carry past bit 23, where eng_backdrop_gradient_draw puts the drawing
    // command, so the upper bits have to go. After the mask, the extra white merely takes 1 away:
    // 0x07B3FF ends as 0x07B3FE.
    return colour & 0xFFFFFF;
}

}  // namespace

u32 eng_colour_lerp(u32 from, u32 to, s32 step, s32 steps) {
    u32 colour = from;
    for (const u32 shift : {16, 8, 0}) {
        const s32 first = s32(from >> shift & 0xFF), change = s32(to >> shift & 0xFF) - first;
        colour += (u32(first + (steps ? change * step / steps : 0)) & 0xFF) << shift;
    }
    return colour;
}

void eng_backdrop_grid_setup(u32 level_group) {
    const u32 at_ground = colour_at_ground(level_group);
    for (u32 column = 0; column < kPoints; ++column)
        for (u32 row = 0; row < kPoints; ++row) {
            const u32 i = kPoints * row + column;
            // The index as first age staggers the glyphs, so that they don't all fade and restart
            // together.
            backdrop->points[i] =
                match_settings->is_tutorial ? (i << 24) + (sdk_rand() & 0xFFFFFF) : sky_colour(column, row, at_ground);
        }
}

void eng_backdrop_gradient_draw() {
    constexpr u32 kQuads = kPoints - 1;
    u32 open = drawn_view->open_tiles;
    // Each row of tiles has four bits. 0x2222 is the second column open in all four rows, 0x4444
    // the third; either one opens the whole sky, in the view's own mask too.
    if ((open & 0x2222) == 0x2222 || (open & 0x4444) == 0x4444) drawn_view->open_tiles = u16(open = 0xFFFF);
    const s32 width = (drawn_view->width + 6) / s32(kQuads), height = (drawn_view->height + 6) / s32(kQuads);
    const auto colour = [](u32 column, u32 row) -> u32 { return backdrop->points[kPoints * row + column]; };
    const auto vertex = [=](u32 column, u32 row) { return (u32(s32(row) * height) << 16) + u32(s32(column) * width); };
    for (u32 column = 0; column < kQuads; ++column)
        for (u32 row = 0; row < kQuads; ++row) {
            if (!(open >> (4 * (row / 2) + column / 2) & 1)) continue;
            // The GPU splits a quad into two triangles along the edge from its second to its third
            // vertex. Swapping the columns in the right half mirrors that edge, so the shading is
            // symmetric about the middle.
            const u32 first = column + (column >= kQuads / 2), second = column + (column < kQuads / 2);
            ordering_draw(kBackdropSlot, {colour(first, row) | kDrawQuad | kDrawShaded, vertex(first, row),  //
                                          colour(second, row), vertex(second, row),                          //
                                          colour(first, row + 1), vertex(first, row + 1),                    //
                                          colour(second, row + 1), vertex(second, row + 1)});
        }
}

// --- Glyphs that fall behind tutorials ---------------------------------------------------------------

namespace {

constexpr u32 kLifetime = 32;

struct Glyph {
    u32 age, x, y;
};

// The word has no room for a speed, so it comes from the glyph's number at each call; the random
// one counts for the step of the restart alone. The modulo keeps the stagger: first age 80 becomes
// 81, then 17.
Glyph next_glyph(u32 point, u32 number) {
    Glyph glyph{(point >> 24) + 1, point >> 12 & 0xFFF, point & 0xFFF};
    u32 speed = number & 3;
    if (glyph.age >= kLifetime) {
        glyph.age %= kLifetime;
        speed = sdk_rand() & 3;
        glyph.x = (sdk_rand() & 0xFFF) * 5 >> 5;
        glyph.y = sdk_rand() >> 4 & 0xFF;
    }
    constexpr u32 kSpeeds[] = {1, 2, 3, 0};
    glyph.y += kSpeeds[speed];
    return glyph;
}

}  // namespace

void eng_backdrop_glyphs_draw() {
    const Ptr<FontHandle> font = *engine_font;
    for (u32 i = 0; i < kPoints * kPoints; ++i) {
        const Glyph glyph = next_glyph(backdrop->points[i], i);
        backdrop->points[i] = glyph.age << 24 | glyph.x << 12 | (glyph.y & 0xFFF);
        // Climbs from 0 to 15 over ages 0 to 15, then falls from 15 at age 16 back to 0 at age 31,
        // so a glyph is dark when it jumps to a new place.
        const u32 brightness = glyph.age < 16 ? glyph.age : 31 - glyph.age;
        const u32 u = (128 + 16 * (i & 7)) & 0xFF, v = 12 * (i >> 3 & 7);
        ordering_draw(kBackdropSlot,
                      {drawing_mode(0, font->page), kDrawBox16 | kDrawTextured | brightness << 12,  // green
                       packet_pair(s32(glyph.x) - 8, s32(glyph.y) - 8), u | v << 8 | u32(font->clut) << 16});
    }
}

// --- In front of the view ----------------------------------------------------------------------------

void eng_demo_sign_draw() {
    if (!demo_sign->colour) return;
    constexpr s32 kLeft = 488, kTop = 12, kRight = 616, kBottom = 75;
    const Ram<u32>* const texels = demo_sign->texels;
    ordering_draw(0, {demo_sign->colour, packet_pair(kLeft, kTop), texels[0], packet_pair(kRight, kTop), texels[1],
                      packet_pair(kLeft, kBottom), texels[2], packet_pair(kRight, kBottom), texels[3]});
}

void eng_demo_sign_load(CpuState& cpu) {
    constexpr Text kName{0x80051858};
    const Ptr<NamedTexture> texture = sys_tex_find(kName);
    demo_sign->colour = texture ? kDrawQuad | kDrawTextured | 0x808080 : 0;
    if (!texture) return;
    const StackLocal<TextureRef> place(cpu);
    eng_texref_from_image(place, texture, sys_tex_clut(texture));
    // The width counts units of 4 texels: u 0 and width 32 give 127 as the last texel. Each
    // coordinate has one byte, and without the mask it would spill into its neighbour in the
    // packed word.
    const u32 left = place->u & 0xFF, right = (left + 4 * u32(texture->place.w) - 1) & 0xFF;
    const u32 top = place->v & 0xFF, bottom = (top + u32(texture->place.h) - 1) & 0xFF;
    demo_sign->texels[0] = left | top << 8 | u32(place->clut) << 16;
    demo_sign->texels[1] = right | top << 8 | u32(place->page) << 16;
    demo_sign->texels[2] = left | bottom << 8;
    demo_sign->texels[3] = right | bottom << 8;
}

void eng_draw_screen_bars(u32 colour, s16 height) {
    const s32 right = drawn_view->width - 1, bottom = drawn_view->height - 1;
    const auto draw_bar = [=](s32 from, s32 to) {
        ordering_draw(0, {colour | kDrawQuad, packet_pair(0, from), packet_pair(right, from), packet_pair(0, to),
                          packet_pair(right, to)});
    };
    draw_bar(0, height);
    draw_bar(bottom - height, bottom);
}

static u32 eng_backdrop_keep_colour(u32, u32 value) { return value; }

static const TranslatedFunctions functions(kEng, {
    {0x8008D17C, translated<eng_demo_sign_draw>},
    {0x8008D240, translated<eng_demo_sign_load>},
    {0x80094A24, translated<eng_colour_lerp>},
    {0x80094AF4, translated<eng_backdrop_grid_setup>},
    {0x80094CC0, translated<eng_backdrop_glyphs_draw>},
    {0x80094EBC, translated<eng_backdrop_gradient_draw>},
    {0x8009A8F4, translated<eng_backdrop_keep_colour>},
    {0x8009A8FC, translated<eng_draw_screen_bars>},
});
