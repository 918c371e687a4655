// The ground's normals, and craters, which change them.
#pragma once
#include "battle/ground/ground.h"
#include "sdk/drawing/geometry.h"

// Stores the normal of a cell's first triangle.
void eng_ground_set_first_normal(Ptr<GroundCell> cell, Ptr<ShortVector> normal);
// Stores that of its second triangle.
void eng_ground_set_second_normal(Ptr<GroundCell> cell, Ptr<ShortVector> normal);
// The normal of a cell's first triangle.
void eng_ground_first_normal(Ptr<GroundCell> cell, Ptr<ShortVector> out);
// That of its second triangle.
void eng_ground_second_normal(Ptr<GroundCell> cell, Ptr<ShortVector> out);
Vector ground_triangle_normal(Ptr<GroundCell> cell, bool is_second);
// Computes the normals of all cells.
void eng_ground_normals_build(CpuState&);
// Computes those of a rectangle of cells, the last ones included.
void eng_ground_normals_rebuild(CpuState&, u32 first_column, u32 first_row, u32 last_column, u32 last_row);

// --- Craters ---------------------------------------------------------------------------------------
// Digs at one corner of the ground, unless the slope forbids it.
void eng_ground_dig_corner(u32 column, u32 row, s32 depth);
// Scorches and digs the ground around a point; a depth below 0 digs raggedly.
void eng_ground_make_crater(CpuState&, Ptr<ShortVector> centre, s32 radius, s32 scorch, s32 depth);
