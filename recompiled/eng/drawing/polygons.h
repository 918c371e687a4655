// What all drawers of the scene share: how near and where on the screen something must be to be drawn, and how it gets
// into the ordering table. A vertex is a screen word as the geometry coprocessor gives it, a depth likewise.
#pragma once
#include "eng/views/view.h"
#include "sys/ordering_table.h"

constexpr u32 kNearestDepth = 500, kFarthestDepth = 32764;
constexpr bool is_depth_drawn(u32 depth) { return depth - kNearestDepth <= kFarthestDepth - kNearestDepth; }

// The sides of the screen that a vertex lies beyond, as bits.
inline u32 sides_beyond(u32 vertex) {
    const u32 end = *Ptr<Ram<u32>>{FIELD(drawn_view, width).address};  // and the height, as one word
    return (vertex & 0x80008000) | ((end - vertex) & 0x40004000);
}
// A polygon is left out when all its vertices lie beyond the same side.
inline bool is_on_screen(std::initializer_list<u32> vertices) {
    u32 sides = ~0u;
    for (const u32 vertex : vertices) sides &= sides_beyond(vertex);
    return sides == 0;
}

// Farther things are drawn first.
inline void scene_draw(u32 depth, std::initializer_list<u32> commands) { ordering_draw(depth >> 4, commands); }

// --- Command words ---------------------------------------------------------------------------------

enum Blending : u32 { kBlendHalf, kBlendAdd, kBlendSubtract, kBlendAddQuarter };
constexpr u32 drawing_mode(u32 blending, u32 texture_page = 0) { return 0xE1000200 | texture_page | blending << 5; }
