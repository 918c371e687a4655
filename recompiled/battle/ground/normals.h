// The ground's normals, and craters, which change them.
#pragma once
#include "battle/ground/ground.h"
#include "sdk/drawing/geometry.h"

Vector ground_triangle_normal(Ptr<GroundCell> cell, bool is_second);
// Computes the normals of all cells.
void eng_ground_normals_build(CpuState&);

// --- Craters ---------------------------------------------------------------------------------------
// Digs at one corner of the ground, unless the slope forbids it.
void eng_ground_dig_corner(u32 column, u32 row, s32 depth);
// Scorches and digs the ground around a point; a depth below 0 digs raggedly.
void eng_ground_make_crater(CpuState&, Ptr<ShortVector> centre, s32 radius, s32 scorch, s32 depth);
