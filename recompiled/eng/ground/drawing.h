// Draws the ground sector by sector, and the walls at the map's edge.
#pragma once
#include "eng/ground/ground.h"
#include "eng/models/model.h"
#include "eng/views/view.h"

// A ground vertex on the screen; rows of nine on the drawer's stack
struct ProjectedVertex {
    Ram<u32> depth;    // GTE SZ
    Ram<s16> x;        // on the screen
    Ram<s16> y;        // on the screen
    Ram<u32> colour;   // of the GroundVertex
    Ram<u32> outside;  // mask 0xc000c000: beyond which edges of the view
};
static_assert(sizeof(ProjectedVertex) == 16);

inline constexpr Ptr<TextureRef> wall_texture{0x800BDFD4};  // of the walls at the map's edge

// Draws the ground of all visible sectors.
constexpr GameRoutine<void(CpuState&, Ptr<ScreenView>, Ptr<Camera> camera)> eng_terrain_draw{0x800A89A0};
// Projects nine corners of the ground.
constexpr GameRoutine<void(Ptr<ProjectedVertex> row, s16 x, s16 z, Ptr<GroundVertex> vertices)> eng_terrain_project_row{
    0x800AF660};
// Draws the ground of one sector.
constexpr GameRoutine<void(s16 x, s16 z, Ptr<GroundCell> cells, Ptr<GroundVertex> vertices)> eng_terrain_draw_sector{
    0x800AFA90};

// --- Walls at the edge -----------------------------------------------------------------------------
// Draws the wall at the map's edge and notes where one sees past it.
constexpr GameRoutine<void(Ptr<GroundVertex> first, u32 vertex_step, s32 x, s32 z, s32 step_x, s32 step_z, u32 colour,
                           bool is_seen_from_outside)>
    eng_terrain_draw_edge{0x800A80DC};
