// The records of a level in the heap, behind their number.
#pragma once
#include "console/ram.h"
#include "sys/heap.h"

// All are zeros. Null: there is no room for them.
template <class Record>
Ptr<Record> level_records_create(u32 count) {
    struct Block {
        Ram<u32> count, unused;
        Record records[1];  // really `count` of them
    };
    const u32 size = offsetof(Block, records) + count * u32(sizeof(Record));
    const Ptr<Block> block{sys_heap_alloc(size, kHeapBottom, {})};
    if (!block) return {};
    std::memset(memory.at(block.address), 0, size);
    block->count = count;
    return FIELD(block, records);
}
