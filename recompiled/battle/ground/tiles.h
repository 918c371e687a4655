// Ground that changes its picture: animated tiles, and regions that triggers switch.
#pragma once
#include "battle/blocks/team_base.h"
#include "battle/ground/ground.h"

struct IndexPool;

struct RegionCell {
    Ram<u32> cell;                      // row x 64 + column
    Ram<u32> first_frame;               // that its animation had at set-up
    Ram<Ptr<TileAnimation>> animation;  // nearest animated cell; 0 none
};
static_assert(sizeof(RegionCell) == 12);

// How the animations of a CellRegion run
struct TileTurn {
    Ram<s16> from;  // frame, from first_frame on
    Ram<s16> to;    // frame; not above `from`: runs back
};
static_assert(sizeof(TileTurn) == 4);

// Ground cells that a trigger changes back and forth
struct CellRegion {
    Ram<u16> slot;         // in cell_region_pool
    Ram<u16> next_turn;    // 0 or 1: the turn that comes next
    RegionCell cells[16];  // its ground cells
    Ram<u32> count;        // of its cells, at most 16
    TileTurn turns[2];     // there and back
};
static_assert(sizeof(CellRegion) == 208);

// A CellRegion in the level's script
struct CellRegionRow {
    Ram<u32> column;    // first one
    Ram<u32> row;       // first one, counted from the other edge
    Ram<u32> width;     // in cells
    Ram<u32> height;    // in cells
    Ram<u32> turns[4];  // from and to of both turns
};
static_assert(sizeof(CellRegionRow) == 32);

inline constexpr Ptr<IndexPool> cell_region_pool{0x800BA638};         // as many slots as the level has regions
inline constexpr Ptr<Ram<Ptr<CellRegion>>> cell_regions{0x800BA650};  // first record; 0 none

// Gives the animated tiles of a base the colours of its side.
void eng_tiles_set_side(Ptr<TeamBase> base, u32 side);
// Raises sparks somewhere on the hot ground that is in view.
void eng_ground_throw_sparks(CpuState&);
// A frame of all animated tiles.
void eng_tiles_update();

// --- Regions that triggers switch ------------------------------------------------------------------
// Empties a region; gives the same region.
Ptr<CellRegion> eng_cell_region_reset(Ptr<CellRegion> region);
// Fills a region from the level's script and shows its first state.
void eng_cell_region_setup(Ptr<CellRegion> region, Ptr<CellRegionRow> row);
// Runs the animations of its cells to the other state.
void eng_cell_region_toggle(Ptr<CellRegion> region);
// Takes a record for a region.
Ptr<CellRegion> eng_cell_region_alloc();
// Takes memory for the level's regions.
void eng_cell_regions_create(u16 count);
// Sets up the pool of regions.
void eng_cell_regions_init(u16 count);
