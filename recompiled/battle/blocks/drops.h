// Blocks and chests that fall from the sky.
#pragma once
#include "battle/blocks/block.h"
#include "battle/models/model.h"
#include "console/image_tables.h"

// Where blocks fall from the sky. Of each pair the first is for plain blocks, the second for mega blocks
struct DropZone : RegisteredObject {
    ShortVector centre;        // y is 0
    Ram<u16> extent;           // the larger half of its spans; copied with the centre
    Ram<u16> limit[2];         // of live blocks: 5; 0 closes it
    Ram<u16> live[2];          // blocks that it dropped and nobody took
    Ram<Ptr<Ram<u16>>> cells;  // in the level block
    Ram<u16> cell_count;       // in `cells`
    Ram<s16> budget[2];        // blocks still to come; below 0 endless
    Ram<u16> drops[2];         // made so far
    Ram<u16> interval[2];      // frames: 60, longer towards the end
    Ram<u16> countdown[2];     // frames to the next drop
    Ram<u16> unused;
    Ram<u32> is_running[2];  // 1 at first
    Ram<u32> is_off;         // stops both
    Ram<s32> start[2];       // frame; 0 or below: at once
    Ram<s32> end[2];         // frame; below 0 never
};
static_assert(offsetof(DropZone, centre) == 8 && sizeof(DropZone) == 76);

// The cells of a drop zone; an odd number is padded with one more
struct DropZoneArea {
    Ram<u32> cell_count;  // low half counts; not 0
    Ram<u16> cells[1];    // 128 x row + column of 256 units
};

// Where blocks fall in a level. The DropZoneAreas follow
struct DropZoneList {
    Ram<u16> count;  // low half of a word
};

// Cells onto which chests fall
struct SkyDropList {
    Ram<u16> count;  // 0: none fall
    Ram<u16> unused;
    Ram<u16> cells[1];  // 128 x row + column
};

inline constexpr Ptr<DropZoneList> added_drop_zones{0x8000C400};  // with the level's own or in place of them
inline constexpr auto drop_zone_vtable = method_table<kGame, 0x800C3FAC, 5>;
inline constexpr Ptr<Ram<u32>> chest_is_due{0x80117774};     // 1: the next chest falls when chest_countdown is over
inline constexpr Ptr<Ram<u16>> chest_countdown{0x80117778};  // frames: 300 at the start, later 150
// model 0 of category 1, drawn over the goal of falling blocks
inline constexpr Ptr<Ram<Ptr<ModelHandle>>> drop_marker{0x80117780};
inline constexpr Ptr<Ram<u16>> chest_cell_count{0x80117784};       // 0: no chests fall from the sky
inline constexpr Ptr<Ram<Ptr<Ram<u16>>>> chest_cells{0x80117788};  // in the level block
inline constexpr Ptr<Ram<Ptr<Block>>> last_chest{0x8011778C};      // 0 none; tasks look for it
inline constexpr Ptr<Ram<u16>> drop_zone_count{0x80117790};        // zones of the level
inline constexpr Ptr<Ram<Ptr<DropZone>>> drop_zones{0x80117794};   // first zone; 0 none

// Sets up the level's drop zones, the chests that fall, and the marker of falling blocks.
void game_drop_zones_create();
// Lets a chest fall when it is due, and blocks into the drop zones.
void game_drops_update();
// The nearest open drop zone that has blocks, and its centre. Null: none.
Ptr<DropZone> game_drop_zone_nearest(Ptr<Point> out, Ptr<ShortVector> point);
// Makes the next chest due; gives a size whose toy this one has.
u32 game_chest_make_next_due();
// Drops blocks into random cells of a zone.
void game_drop_zone_drop(Ptr<DropZone> zone, u16 tries, u32 kind);
// The zone that dropped a block does not count it any more.
void drop_zone_forget(Ptr<Block> block);
// Whether blocks of either size can fall there now.
bool game_drop_zone_is_open(Ptr<DropZone> zone);
