// The map in 8 x 8 sectors, each with lists of the objects that stand in it.
#pragma once
#include "eng/objects/pools.h"
#include "eng/objects/world_object.h"

struct OutlineChunk;

// Objects of one of 8 x 8 parts of the map, by category
struct Sector {
    Ram<u32> number;                  // its own, 0 to 63
    Ram<Ptr<WorldObject>> first[12];  // of each category, newest first; 9 stays empty
    Ram<u32> counts[12];              // of each category
    ListHead outlines;                // SectorItems: outline chunks that cross it
};
static_assert(sizeof(Sector) == 108);

// Says that a piece of an outline crosses a sector
struct SectorItem : ListNode {
    Ram<Ptr<OutlineChunk>> chunk;  // its first byte: number of the Outline
};
static_assert(offsetof(SectorItem, chunk) == 12 && sizeof(SectorItem) == 16);

inline constexpr Ptr<VirtualSlot> sector_item_vtable{0x80050CF0};  // [3]
inline constexpr Ptr<Sector> sectors{0x800B050C};  // [64] 8 rows of 8; outline chunks are linked into the lists at +100
inline constexpr Ptr<ListHead> free_sector_items{0x800B200C};  // SectorItems that no sector uses
inline constexpr Ptr<SectorItem> sector_items{0x800B2014};     // [300]

// Empties all sectors at level start.
constexpr GameRoutine<void()> eng_sectors_clear{0x80069E00};
// The sector of a point. Null outside the map, unless the caller knows better.
constexpr GameRoutine<Ptr<Sector>(Ptr<ShortVector> point, bool is_inside)> eng_sector_at{0x80069E8C};
// The sector of a point, or the nearest at the map's edge.
constexpr GameRoutine<Ptr<Sector>(Ptr<ShortVector> point)> eng_sector_at_clamped{0x80069F08};
// A sector and its neighbours, at most nine; gives their number.
constexpr GameRoutine<u32(Ptr<Sector> sector, Ptr<Ram<Ptr<Sector>>> out)> eng_sectors_around{0x8006A41C};
// Moves a point on into the next sector; null when it leaves the map.
constexpr GameRoutine<void(Ptr<Ram<Ptr<Sector>>> next, Ptr<ShortVector> point, Ptr<ShortVector> direction)>
    eng_sector_step{0x8006BA1C};
// The sectors that a square around a point touches; gives their number.
constexpr GameRoutine<u32(Ptr<ShortVector> centre, s32 radius, Ptr<Ram<Ptr<Sector>>> out, s16 capacity)>
    eng_sector_range{0x8006C0BC};
// Empties one sector.
constexpr GameRoutine<void(Ptr<Sector> sector, u32 number)> eng_sector_reset{0x8006C418};
// Notes that a piece of an outline crosses the sector.
constexpr GameRoutine<void(Ptr<Sector> sector, u32, Ptr<OutlineChunk> chunk)> eng_sector_item_add{0x8006C448};
// Puts an object into the sector's list of its category.
constexpr GameRoutine<void(Ptr<Sector> sector, u32 category, Ptr<WorldObject> object)> eng_sector_link{0x8006C4A8};
// Takes an object out of the sector that it stands in.
constexpr GameRoutine<void(CpuState&, Ptr<Sector> sector, Ptr<WorldObject> object)> eng_sector_unlink{0x8006C500};
// How many objects of a category stand in the sector.
constexpr GameRoutine<u32(Ptr<Sector> sector, u32 category)> eng_sector_list_count{0x8006C72C};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a node of these lists.
constexpr GameRoutine<void(CpuState&, Ptr<SectorItem> node, u32 flags)> eng_sector_item_node_dtor{0x8006C3A8};
