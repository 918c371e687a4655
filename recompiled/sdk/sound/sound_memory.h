// Who has which part of the chip's memory.
#pragma once
#include "console/calls.h"

// The blocks lie in the order of their addresses and leave no gap. The last one is the rest of the memory.
struct SpuMemBlock {
    Ram<u32> start;  // and its kind
    Ram<u32> size;
};

u32 sdk_spu_mem_init(s32 most_blocks, Ptr<SpuMemBlock>);  // the table has room for one more
u32 sdk_spu_mem_alloc(u32 size);                          // its address, or kNoSoundMemory
void sdk_spu_mem_free(u32 address);
constexpr u32 kNoSoundMemory = ~0u;

bool sdk_spu_mem_in_use(u32 unit);  // is there an allocated block from here on?
