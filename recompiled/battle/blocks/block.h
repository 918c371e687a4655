// Building blocks, of one cell or of several that have joined.
#pragma once
#include "battle/objects/world_object.h"

struct DropZone;
struct IndexPool;
struct MapObject;
struct TextureRef;

enum BlockFlag : u32 {
    kBlockSeeksNeighbours = 0x1,    // tries to join them after its next step
    kBlockIsRefused = 0x2,          // by a full column of a base: slides off
    kBlockIsGone = 0x4,             // removed at the next update
    kBlockDrops = 0x8,              // sways down from the sky; cannot be taken
    kBlockSpins = 0x10,             // thrown, until it lands
    kBlockGoesWithPuff = 0x20,      // effect 10 when it is removed
    kBlockIsMega = 0x40,            // heavy; gives the larger of two toys
    kBlockIsChest = 0x80,           // breaks into a crate; cannot be taken
    kBlockIsBomb = 0x100,           // it never seeks neighbours
    kBlockBreaksOnLanding = 0x200,  // goes with a puff near the ground
    kBlockHitsOnlyBlocks = 0x400,   // while it falls
    kBlockIsLit = 0x800,            // bombs: the fuse runs
    kBlockContents = 0x1FF000,      // of a chest: lowest bit is an index into preset_slots
};
constexpr u32 kNoBase = 0xFACEFACE;
// A building block that units carry into their base
struct Block : WorldObject {
    Ram<u32> flags;                // BlockFlag
    Ram<Ptr<DropZone>> drop_zone;  // that it was dropped into and counts it; 0 none
    Ram<u16> size;                 // 2 bits each: columns, layers, rows; 21: one cell
    Ram<u16> unused;
    Ram<u32> base_number;          // of the base that holds it; kNoBase none
    Ram<u8> column;                // of its first cell there; written as one word
    Ram<u8> layer;                 // of its first cell
    Ram<u8> row;                   // of its first cell
    Ram<u8> cell_rest;             // 0
    Point drop_point;              // over which it sways down; y is not set
    Ram<s16> sway_phase;           // angle, 80 more each frame
    Ram<u16> sway;                 // 128, shrinks near the ground
    ShortVector up;                // tilt of the block: 0, 4096, 0 upright
    ShortVector up_speed;          // of the spring that sets it upright
    Ram<Ptr<TextureRef>> texture;  // 0 plain, 1 mega, 2 chest: number for eng_block_texture
    Ram<Ptr<WorldObject>> holder;  // who holds it; counted reference
    Ram<Ptr<MapObject>> carrier;   // that tows it; counted reference
};
static_assert(offsetof(Block, flags) == 184 && sizeof(Block) == 240);

constexpr s32 kBlockEdge = 256;
constexpr u16 kOneCell = 21;
struct BlockSize {  // in cells
    u32 columns, layers, rows;

    static constexpr u32 packed(u32 columns, u32 layers, u32 rows) { return columns | layers << 2 | rows << 4; }
    explicit constexpr BlockSize(u32 packed) : columns(packed & 3), layers(packed >> 2 & 3), rows(packed >> 4 & 3) {}
};

inline constexpr Ptr<IndexPool> block_pool{0x80113BA8};       // a start unit gets a block below 40
inline constexpr Ptr<Block> blocks{0x80113BC0};               // [45]
inline constexpr Ptr<Ram<u32>> mega_block_count{0x8011777C};  // counts too many after merges

constexpr GameMethod<void(CpuState&, Ptr<Block> block, Ptr<WorldObject> holder)> block_set_holder{11};
// lift below 0 is up
constexpr GameMethod<void(CpuState&, Ptr<Block> block, u16 heading, u16 speed, s16 lift)> block_throw{12};
