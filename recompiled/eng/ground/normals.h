// The ground's normals, and craters, which change them.
#pragma once
#include "eng/ground/ground.h"
#include "main/geometry.h"

// Stores the normal of a cell's first triangle.
constexpr GameRoutine<void(Ptr<GroundCell> cell, Ptr<ShortVector> normal)> eng_ground_normal_pack_a{0x800A4E60};
// Stores that of its second triangle.
constexpr GameRoutine<void(Ptr<GroundCell> cell, Ptr<ShortVector> normal)> eng_ground_normal_pack_b{0x800A4EF4};
// The normal of a cell's first triangle.
constexpr GameRoutine<void(Ptr<GroundCell> cell, Ptr<ShortVector> out)> eng_ground_normal_unpack_a{0x800A4F84};
// That of its second triangle.
constexpr GameRoutine<void(Ptr<GroundCell> cell, Ptr<ShortVector> out)> eng_ground_normal_unpack_b{0x800A503C};
// Computes the normals of all cells.
constexpr GameRoutine<void(CpuState&)> eng_ground_normals_build{0x800A74C0};
// Computes those of a rectangle of cells, the last ones included.
constexpr GameRoutine<void(CpuState&, u32 first_column, u32 first_row, u32 last_column, u32 last_row)>
    eng_ground_normals_area{0x800A7B88};

// --- Craters ---------------------------------------------------------------------------------------
// Digs at one corner of the ground, unless the slope forbids it.
constexpr GameRoutine<void(u32 column, u32 row, s32 depth)> eng_ground_vertex_adjust{0x800A99AC};
// Scorches and digs the ground around a point; a depth below 0 digs raggedly.
constexpr GameRoutine<void(CpuState&, Ptr<ShortVector> centre, s32 radius, s32 scorch, s32 depth)>
    eng_terrain_deform_circle{0x800A9CFC};
