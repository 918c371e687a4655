#include "graphics/hardware/hw_vertices.h"

GpuVertex gpu_hw_make_vertex(u32 mode, const DrawState& state, const TexelRun& u, const TexelRun& v) {
    GpuVertex vertex{.texture = state.texpage | u32(state.clut) << 16,
                     .window = window_word(state),
                     .box = texel_box_word(u.first, v.first, u.last, v.last)};
    if (u.goes_round) vertex.window |= kVertexRoundU;
    if (v.goes_round) vertex.window |= kVertexRoundV;
    if (mode & kTextured) vertex.window |= kVertexTextured;
    if (mode & kRawTexture) vertex.window |= kVertexRaw;
    if (mode & kSemiTransparent) vertex.window |= kVertexSemi;
    if (state.dither) vertex.window |= kVertexDither;
    if (state.set_mask) vertex.window |= kVertexSetMask;
    if (state.check_mask) vertex.window |= kVertexCheckMask;
    if ((mode & kTextured) && state.icon >= 0 && state.icon_w && state.icon_h) {
        vertex.texture = u32(state.icon) | (state.icon_w | u32(state.icon_h) << 8) << 16;
        vertex.window |= kVertexIcon;
    }
    return vertex;
}
