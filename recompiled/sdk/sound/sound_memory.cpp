/*
 * Shares out the sound chip's memory by means of a table that the caller provides. Allocation
 * takes the first block with room and cuts it; freeing marks a block and then joins free
 * neighbours. The last entry is the untouched rest, which the loops over allocated blocks leave
 * out.
 */
#include "sdk/sound/sound_memory.h"

#include "sdk/sound/sound_library.h"

namespace {

// Just behind the 16 silent bytes at 0x1000 that resting voices point to.
constexpr u32 kFirstAddress = 0x1010;
// Addresses in the chip stay below 0x80000, so the top two bits are left for the kind.
constexpr u32 kFree = 1u << 31, kRest = 1 << 30, kKind = kFree | kRest;  // neither: allocated

u32 address_of_block(const SpuMemBlock& block) { return block.start & ~kKind; }
void set(SpuMemBlock& block, u32 start, u32 size) {
    block.start = start;
    block.size = size;
}

// Where the reverb works, nothing else may lie.
u32 reserved_bytes() { return sound->reverb_is_reserved ? (kSoundMemoryUnits - sound->reverb_start) * kSoundUnit : 0; }

// Taking from the rest always adds an entry, so it needs a place in the table as well. The sum is
// made in 64 bits so that a huge size can't wrap round and seem to fit.
bool has_room(const SpuMemBlock& block, u32 size) {
    if (block.start & kRest)
        return block.size >= u64(size) + reserved_bytes() && sound->last_block < sound->most_blocks;
    return block.start & kFree && block.size >= size;
}

// Without a place in the table for what is left over, the block stays whole.
void take(u32 index, u32 size) {
    SpuMemBlock& block = sound->blocks[index];
    const u32 left = block.size - size, kind = block.start & kKind;
    // The rest splits even if nothing is left, so that the table still ends with one. Taking 0x100
    // from the rest at 0x1010 leaves a new rest at 0x1110. The loop below moves later entries up
    // from the end, so none is overwritten before it is copied.
    const bool splits = kind == kRest || (left && sound->last_block < sound->most_blocks);
    block.start = address_of_block(block);
    if (!splits) return;
    for (u32 i = ++sound->last_block; i > index + 1; --i)
        set(sound->blocks[i], sound->blocks[i - 1].start, sound->blocks[i - 1].size);
    set(sound->blocks[index + 1], (block.start + size) | kind, left);
    block.size = size;
}

// Free neighbours become one block, of the kind of the later one: it may be the rest.
void sdk_spu_mem_tidy() {
    // The last entry kept so far; the table is packed in place behind it.
    u32 last = 0;
    for (u32 i = 1; i <= sound->last_block; ++i) {
        SpuMemBlock &before = sound->blocks[last], &block = sound->blocks[i];
        if (before.start & kFree && block.start & kKind)
            set(before, address_of_block(before) | (block.start & kKind), before.size + block.size);
        else set(sound->blocks[++last], block.start, block.size);
    }
    sound->last_block = last;
}

}  // namespace

u32 sdk_spu_mem_init(s32 most_blocks, Ptr<SpuMemBlock> blocks) {
    if (most_blocks <= 0) return 0;
    set(blocks[0], kFirstAddress | kRest, kSoundMemoryUnits * kSoundUnit - kFirstAddress);
    sound->blocks = blocks;
    sound->last_block = 0;
    sound->most_blocks = u32(most_blocks);
    return u32(most_blocks);
}

u32 sdk_spu_mem_alloc(u32 size) {
    // Rounded up to whole units: 13 becomes 16. A size so large that this wraps to 0 is refused
    // below.
    size = (size + kSoundUnit - 1) & ~(kSoundUnit - 1);
    if (size == 0 || !sound->blocks) return kNoSoundMemory;
    for (u32 i = 0; i <= sound->last_block; ++i)
        if (has_room(sound->blocks[i], size)) {
            take(i, size);
            // take has removed the kind, so this is the plain address that sdk_spu_mem_free later
            // compares with.
            return sound->blocks[i].start;
        }
    return kNoSoundMemory;
}

void sdk_spu_mem_free(u32 address) {
    if (!sound->blocks) return;
    // An unknown address matches nothing, and neither does a block already free, because its start
    // carries the mark.
    for (u32 i = 0; i < sound->last_block; ++i)
        if (sound->blocks[i].start == address) sound->blocks[i].start = address | kFree;
    sdk_spu_mem_tidy();
}

bool sdk_spu_mem_in_use(u32 unit) {
    if (!sound->blocks) return false;
    for (u32 i = 0; i < sound->last_block; ++i) {
        const SpuMemBlock& block = sound->blocks[i];
        // The end of the block counts, so one that starts before the address and reaches past it
        // is found too.
        if (!(block.start & kFree) && block.start + block.size > unit * kSoundUnit) return true;
    }
    return false;
}

static const TranslatedFunctions functions(kMain, {
    {0x80023ED0, translated<sdk_spu_mem_init>},
    {0x80024CA0, translated<sdk_spu_mem_alloc>},
    {0x80025160, translated<sdk_spu_mem_free>},
    {0x8002B7E0, translated<sdk_spu_mem_in_use>},
    {0x8002C340, translated<sdk_spu_mem_tidy>},
});
