// The vertices that the shaders of gpu.hlsl take.
#pragma once
#include "graphics/primitive.h"

#include <vector>

struct GpuVertex {
    f32 x = 0, y = 0;  // in VRAM pixels
    u32 colour = 0;    // red in the low byte
    f32 u = 0, v = 0;
    u32 texture = 0;  // page, and colour table in the high half
    u32 window = 0;   // the texture window in bits 0-19, or a letter's palette entries; flags above
    u32 box = 0;      // the first and the last texel in use: u0, v0, u1, v1
    u32 cell = 0;     // where the redrawn texture lies in its atlas
    f32 w = 1;        // depth
};
static_assert(sizeof(GpuVertex) == 40);

enum GpuVertexFlag : u32 {
    kVertexTextured = 1 << 20,
    kVertexRaw = 2 << 20,
    kVertexDither = 4 << 20,
    kVertexSetMask = 8 << 20,
    kVertexIcon = 16 << 20,
    kVertexSmall = 32 << 20,   // bilinear filtering would only blur it
    kVertexLetter = 64 << 20,  // drawn from the atlas of letters
    kVertexCell = 128 << 20,   // drawn from the atlas of textures
    kVertexCheckMask = 256 << 20,
    kVertexSemi = 512 << 20,  // blends with what lies below, as the page says
    kVertexRoundU = 1024 << 20,
    kVertexRoundV = 2048u << 20,  // the texture goes on at the page's other edge
};

// The texels that a primitive shows along u or v. Filters look at no others: beyond the outermost one there is that one
// again, or the one at the page's other edge if the texture goes round.
struct TexelRun {
    u32 first = 0, last = 0;
    bool goes_round = false;
};
constexpr TexelRun sprite_texels(s32 start, s32 length, bool flipped) {
    const s32 lowest = flipped ? start + 1 - length : start, highest = lowest + length - 1;
    if (lowest < 0 || highest > 255) return {0, 255, true};
    return {u32(lowest), u32(highest)};
}
// A polygon's texture ends at its highest coordinate. The console rounds, so that enlarged textures show half a texel
// more.
constexpr TexelRun polygon_texels(u32 lowest, u32 highest, bool rounded) {
    return {lowest, highest > lowest && !rounded ? highest - 1 : highest};
}

constexpr u32 texel_box_word(u32 u0, u32 v0, u32 u1, u32 v1) { return u0 | v0 << 8 | u1 << 16 | v1 << 24; }
constexpr u32 atlas_place(s32 x, s32 y) { return u32(x) | u32(y) << 14; }
constexpr u32 window_word(const DrawState& state) {
    return state.window_mask_x | state.window_mask_y << 5 | state.window_offset_x << 10 | state.window_offset_y << 15;
}

// What all vertices of a primitive share; place, colour and u, v are left to the caller.
GpuVertex gpu_hw_make_vertex(u32 mode, const DrawState&, const TexelRun& u, const TexelRun& v);

// The texture coordinate begins at a replaced button prompt's corner.
inline void gpu_hw_place_texture(GpuVertex& vertex, const DrawState& state, f32 u, f32 v) {
    const bool icon = vertex.window & kVertexIcon;
    vertex.u = icon ? u - state.icon_u : u;
    vertex.v = icon ? v - state.icon_v : v;
}

// Corners in the order top left, top right, bottom left, bottom right.
inline void gpu_hw_append_quad(std::vector<GpuVertex>& out, const GpuVertex (&corner)[4]) {
    out.insert(out.end(), {corner[0], corner[1], corner[2], corner[1], corner[3], corner[2]});
}
