// What the ground of a level looks like: a sheet of tiles, and which of them a cell shows.
#pragma once
#include "game_disc/files/paint.h"
#include "levels/builder/level_data.h"

enum Material : u8 { kOpen, kPath, kSoil, kWet, kBoards, kMaterials };

// Where nothing else is, and four materials upon it.
struct GroundLook {
    std::array<u32, 6> open;          // from dark to light
    int (*open_shade)(int x, int y);  // of these
    u32 speck;                        // now and then in the open
    struct Own {
        u32 dark, light;
        int (*shade)(int x, int y);  // 0 to 9
        bool is_cut = false;         // with a straight edge, not a ragged one
    } others[kMaterials - 1];
};
extern const GroundLook kGardenGround, kClothGround, kCakeGround, kCardTableGround, kBoxGround, kToyBoxGround,
    kWinterGround, kCarpetGround, kPastryGround;

std::vector<u8> ground_tiles(const GroundLook&);  // the sheet, a TIM

// The tile for a cell with these materials in its corners: north-west, north-east, south-east, south-west. Open ground
// meets every other one; two others meet in a straight seam. `variety` chooses among tiles that look alike.
CellLook ground_cell_look(const std::array<Material, 4>& corners, u32 variety);
