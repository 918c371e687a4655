// A team's base, and all bases of the level.
#pragma once
#include "battle/objects/world_object.h"

struct Block;
struct Scenery;
struct Team;

constexpr u32 kMiddleCell = 4;  // of a layer
// A team's base: 2 x 2 cells of ground, room for 3 x 3 in 3 layers
struct TeamBase : WorldObject {
    Ram<s16> grid_x;            // low corner of its grid
    Ram<s16> grid_z;            // low corner of its grid
    Ram<u16> width;             // along x: 512
    Ram<u16> depth;             // along z: 512
    Ram<Ptr<Block>> cells[27];  // 9 x layer + 3 x row + column; 0 free
    Ram<u32> last_entered;      // milliseconds; when a block came in last
    Ram<u16> spare_score;       // 0; scoring reads it, nobody sets it
    Ram<u16> unused;
    Ram<u32> is_closed;           // has collapsed: takes no blocks
    Ram<Ptr<Scenery>> building;   // its main building; its strength is the flag's height
    Ram<Ptr<Scenery>> flag_pole;  // beside the building; 0 none
    Ram<u32> last_attacked;       // milliseconds; 0 never
    Ram<Ptr<Team>> owner;         // its team; the engine sets it
};
static_assert(offsetof(TeamBase, grid_x) == 184 && sizeof(TeamBase) == 328);
inline Ram<Ptr<Block>>& base_cell(Ptr<TeamBase> base, u32 column, u32 layer, u32 row) {
    return FIELD(base, cells)[9 * layer + 3 * row + column];
}

inline constexpr Ptr<Ram<u32>> base_count{0x8011669C};  // bases of the level, at most 8; 2 in the tutorial
inline constexpr Ptr<TeamBase> bases{0x801166A0};       // [8]
