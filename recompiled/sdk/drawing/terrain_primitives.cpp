#include "sdk/drawing/terrain_primitives.h"

#include "sdk/drawing/gte.h"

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
    gte_load_vertex(0, normal[0], normal[1]);
    gte_write_data(kGteColour, *colour);
    gte_execute(kGteLightColouredNormal);
    *lit_colour = gte_read_data(kGteColour2) & 0xFFFFFF;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001ABEC, translated<sdk_prim_set_uv_corners>},
    {0x8001AC34, translated<sdk_gte_normal_color_col>},
});
