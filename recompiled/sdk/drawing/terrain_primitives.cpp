#include "sdk/drawing/terrain_primitives.h"

#include "graphics/gte.h"

void sdk_prim_set_uv_corners(Ptr<TextureCorners> corners, Ptr<TextureEdges> edges, u8 u, u8 v) {
    const auto set = [&](u32 corner, s32 along_u, s32 along_v) {
        corners->corner[corner].u = u8(u + along_u);
        corners->corner[corner].v = u8(v + along_v);
    };
    const s32 au = edges->edge[0].u, av = edges->edge[0].v, bu = edges->edge[1].u, bv = edges->edge[1].v;
    set(1, au, av);
    set(2, bu, bv);
    set(3, au + bu, av + bv);
}

void sdk_gte_normal_color_col(Ptr<Ram<u32>> normal, Ptr<Ram<u32>> colour, Ptr<Ram<u32>> lit_colour) {
    enum DataRegister { kNormalXy = 0, kNormalZ = 1, kColour = 6, kNewestColour = 22 };
    constexpr u32 kNormalColourSingle = 0x0108041B;
    gte_write_data(kNormalXy, normal[0]);
    gte_write_data(kNormalZ, normal[1]);
    gte_write_data(kColour, *colour);
    gte_execute(kNormalColourSingle);
    *lit_colour = gte_read_data(kNewestColour) & 0xFFFFFF;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001ABEC, translated<sdk_prim_set_uv_corners>},
    {0x8001AC34, translated<sdk_gte_normal_color_col>},
});
