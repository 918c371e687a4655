// Ground that changes its picture: animated tiles, and regions that triggers switch.
#pragma once
#include "eng/ground/ground.h"
#include "game/blocks/team_base.h"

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
constexpr GameRoutine<void(Ptr<TeamBase> base, u32 side)> eng_cell_anim_set_clut{0x800A55BC};
// Raises sparks somewhere on the hot ground that is in view.
constexpr GameRoutine<void(CpuState&)> eng_terrain_ambient_effects{0x800A6B40};
// A frame of all animated tiles.
constexpr GameRoutine<void()> eng_cell_anim_step{0x800A6D28};

// --- Regions that triggers switch ------------------------------------------------------------------
// Empties a region; gives the same region.
constexpr GameRoutine<Ptr<CellRegion>(Ptr<CellRegion> region)> eng_cell_region_reset{0x80094200};
// Fills a region from the level's script and shows its first state.
constexpr GameRoutine<void(Ptr<CellRegion> region, Ptr<CellRegionRow> row)> eng_cell_region_setup{0x80094238};
// Runs the animations of its cells to the other state.
constexpr GameRoutine<void(Ptr<CellRegion> region)> eng_cell_region_toggle{0x8009444C};
// Takes a record for a region.
constexpr GameRoutine<Ptr<CellRegion>()> eng_cell_region_alloc{0x8009452C};
// Takes memory for the level's regions.
constexpr GameRoutine<void(u16 count)> eng_cell_regions_create{0x8009464C};
// Sets up the pool of regions.
constexpr GameRoutine<void(u16 count)> eng_cell_regions_init{0x800946F8};
