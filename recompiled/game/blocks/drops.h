// Blocks and chests that fall from the sky.
#pragma once
#include "eng/models/model.h"
#include "game/blocks/block.h"

// Where blocks fall from the sky. Of each pair the first is for plain blocks, the second for mega blocks
struct DropZone : RegisteredObject {
    ShortVector centre;        // y is 0
    Ram<u16> extent;           // the larger half of its spans; copied with the centre
    Ram<u16> limit[2];         // of live blocks: 5; 0 closes it
    Ram<u16> live[2];          // blocks that it dropped and nobody took
    Ram<Ptr<Ram<u16>>> cells;  // in the level block
    Ram<u16> cell_count;       // divides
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
inline constexpr Ptr<VirtualSlot> drop_zone_vtable{0x800C3FAC};   // [5]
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
constexpr GameRoutine<void()> game_dropzones_init{0x800E2000};
// Lets a chest fall when it is due, and blocks into the drop zones.
constexpr GameRoutine<void()> game_obj240_drop_step{0x800E2524};
// The nearest open drop zone that has blocks, and its centre. Null: none.
constexpr GameRoutine<Ptr<DropZone>(Ptr<Point> out, Ptr<ShortVector> point)> game_dropzone_find{0x800E2904};
// Makes the next chest due; gives a size whose toy this one has.
constexpr GameRoutine<u32()> game_obj240_drop_rearm{0x800E2AE4};
// Gives a drop zone its cells; finds its centre and extent.
constexpr GameRoutine<void(Ptr<DropZone> zone, Ptr<Ram<u16>> cells, u16 count)> game_dropzone_setup{0x800E788C};
// Drops blocks into random cells of a zone.
constexpr GameRoutine<void(Ptr<DropZone> zone, u16 tries, u32 kind)> game_obj240_drop_in_zone{0x800E798C};
// A frame of a drop zone, for plain and for mega blocks.
constexpr GameRoutine<void(Ptr<DropZone> zone, u16 tries)> game_zone_drop_step{0x800E7C24};
// Whether blocks of either size can fall there now.
constexpr GameRoutine<bool(Ptr<DropZone> zone)> game_zone_test{0x800E7D88};

// --- Called by address alone -----------------------------------------------------------------------
// 0.
constexpr GameRoutine<u32(Ptr<DropZone>)> game_vslot_zero_b{0x800E785C};
// Destroys a drop zone.
constexpr GameRoutine<void(CpuState&, Ptr<DropZone> zone, u32 flags)> game_dropzone_destruct{0x800E7864};
// Counts out a block that goes away.
constexpr GameRoutine<void(Ptr<DropZone> zone, Ptr<Block> block)> game_dropzone_release{0x800E7BFC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text drop_marker_name{0x800C3E2C};
inline constexpr Ptr<Ram<u32>> chest_sizes{0x80116694};  // [2] size whose toy a chest gives, one by chance
