// What all drawers of the scene share: how near and where on the screen something must be to be drawn, and how it gets
// into the ordering table. A vertex is a screen word as the geometry coprocessor gives it, a depth likewise.
#pragma once
#include "battle/models/model.h"
#include "battle/views/view.h"
#include "graphics/world_vertices.h"
#include "sys/frames.h"
#include "sys/ordering_table.h"

#include <array>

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

// On wide screens the HUD moves towards the edges. What is drawn while one of these lives stays where it is: it
// stands in the world, though its corners are not projected.
struct StaysInPlace {
    const u32 first = current_frame().next_packet;
    ~StaysInPlace() { world_vertices.place_packets(first, current_frame().next_packet); }
};

// Farther things are drawn first.
inline void scene_draw(u32 depth, std::initializer_list<u32> commands) { ordering_draw(depth >> 4, commands); }

// A quad of one colour with a piece of 64 x 64 texels. Its vertices and their texels, v << 8 | u, are upper left, upper
// right, lower left and lower right.
inline void draw_textured_quad(u32 slot, u32 command, const std::array<u32, 4>& vertices, const TextureRef& texture,
                               const std::array<u32, 4>& texels = {0, 0x3F, 0x3F00, 0x3F3F}, u32 page_mode = 0) {
    const u32 first = (texture.u | texture.v << 8) & 0xFFFF;
    ordering_draw(slot, {command, vertices[0], (u32(texture.clut) << 16 | first) + texels[0],  //
                         vertices[1], ((texture.page | page_mode) << 16 | first) + texels[1],  //
                         vertices[2], (first + texels[2]) & 0xFFFF, vertices[3], (first + texels[3]) & 0xFFFF});
}

// --- Command words ---------------------------------------------------------------------------------

enum Blending : u32 { kBlendHalf, kBlendAdd, kBlendSubtract, kBlendAddQuarter };
constexpr u32 drawing_mode(u32 blending, u32 texture_page = 0) { return 0xE1000200 | texture_page | blending << 5; }
