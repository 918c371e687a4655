// What the ground of a level looks like: a sheet of tiles, and which of them a cell shows.
#pragma once
#include "levels/builder/level_data.h"

enum Material : u8 { kGrass, kGravel, kSoil, kPond, kBoards, kMaterials };

std::vector<u8> ground_tiles();  // the sheet, a TIM

// The tile for a cell with these materials in its corners: north-west, north-east, south-east, south-west. Grass meets
// every other one; two others meet in a straight seam. `variety` chooses among tiles that look alike.
CellLook ground_cell_look(const std::array<Material, 4>& corners, u32 variety);
