// The kernel's heap: blocks that tile it from start to end, each behind its header.
#include "console/kernel/kernel_parts.h"
#include "host/log.h"

#include <algorithm>

namespace {

struct HeapHeader {
    Ram<u32> size;  // of the whole block; bit 0: in use
    // Keeps the header at 8 bytes, so a block on an 8-byte boundary hands out memory on one too.
    Ram<u32> unused;
};
constexpr u32 kHeader = 8, kSmallestRest = 16;
static_assert(sizeof(HeapHeader) == kHeader);

struct {
    u32 start, end;
} heap;

Ptr<HeapHeader> header(u32 block) { return {block}; }
bool in_use(u32 block) { return header(block)->size & 1; }

// 0 when there is no sound block: the heap ends here, or the game wrote over the header.
u32 size_at(u32 block) {
    if (block >= heap.end || heap.end - block < kHeader || memory.at(block) == memory.unmapped) return 0;
    // Sizes are multiples of 8, which leaves the low three bits free for flags. A size of zero, or
    // one beyond the heap's end, stops the walk.
    const u32 size = header(block)->size & ~7u;
    return size <= heap.end - block ? size : 0;
}

// Free neighbours are merged here, when a search reaches them, because release only clears a bit.
// The given block must itself be free: its size is written back without bit 0.
u32 join_free_blocks(u32 block) {
    u32 size = size_at(block);
    while (const u32 next = size_at(block + size)) {
        if (in_use(block + size)) break;
        size += next;
    }
    header(block)->size = size;
    return size;
}

// From 64 bytes with 48 wanted, the 16 left over become a free block at +48. With 56 wanted the
// rest of 8 is too small to stand alone, so all 64 are handed out.
void take(u32 block, u32 size, u32 wanted) {
    const u32 rest = size - wanted;
    if (rest < kSmallestRest) wanted = size;
    else header(block + wanted)->size = rest;
    header(block)->size = wanted | 1;
}

u32 allocate(u64 request) {
    if (!heap.start) return 0;
    // In 64 bits, so that a request near 4 GB cannot wrap to a small one. A request of 13 rounds
    // up to 16 and needs 24 with its header.
    const u64 rounded = (request + 7) & ~7ull, wanted = rounded + kHeader;
    for (u32 block = heap.start, size; (size = size_at(block)); block += size) {
        if (in_use(block)) continue;
        size = join_free_blocks(block);
        if (size < wanted) continue;
        take(block, size, u32(wanted));
        return block + kHeader;
    }
    log_once("heap", "malloc(%llu) failed\n", (unsigned long long)rounded);
    return 0;
}

u32 allocate_cleared(u32 count, u32 size) {
    const u64 bytes = u64(count) * size;
    const u32 block = allocate(bytes);
    if (block) kernel_fill(block, 0, u32(bytes));
    return block;
}

void release(u32 pointer) {
    const bool is_inside = heap.start && pointer >= heap.start + kHeader && pointer < heap.end;
    if (is_inside) header(pointer - kHeader)->size &= ~7u;
}

u32 resize(u32 pointer, u32 size) {
    if (!pointer) return allocate(size);
    if (!size) {
        release(pointer);
        return 0;
    }
    const u32 old_size = (header(pointer - kHeader)->size & ~7u) - kHeader;
    // The old block stays in use until its contents are copied; when there is no room, it is left
    // as it was.
    const u32 moved = allocate(size);
    if (!moved) return 0;
    kernel_write(moved, kernel_read(pointer, std::min(old_size, size)));
    release(pointer);
    return moved;
}

void set_up(u32 address, u32 size) {
    heap = {(address + 7) & ~7u, (address + size) & ~7u};
    header(heap.start)->size = heap.end - heap.start;
    log_printf("InitHeap %08X size %X\n", address, size);
}

const KernelFunctions calls({
    {0xA33, translated<allocate>},
    {0xA34, translated<release>},
    {0xA37, translated<allocate_cleared>},
    {0xA38, translated<resize>},
    {0xA39, translated<set_up>},
});

}  // namespace

void kernel_heap_reset() { heap = {}; }
