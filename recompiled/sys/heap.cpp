#include "sys/heap.h"

#include "host/log.h"
#include "main/start_up_data.h"

namespace {

struct HeapBlock {
    Ram<Text> name;  // for whoever looks at the memory
    Ram<u16> index, flags;
    Ram<u32> size, address;
};
static_assert(sizeof(HeapBlock) == 16);

struct HeapMark {
    Ram<u32> blocks, edge;
};

struct StackState {
    Ram<u32> edge;  // where the free room begins
    Ram<u16> blocks, marks;
};

struct Stack {
    Ptr<StackState> state;
    Ptr<HeapBlock> block;  // oldest first
    u32 most_blocks;
    Ptr<HeapMark> mark;
    Ptr<Ram<u8>> flag;

    StackState* operator->() const { return state.get(); }
    Ptr<HeapBlock> newest() const { return state->blocks ? block + (state->blocks - 1) : Ptr<HeapBlock>{}; }
};
constexpr u32 kMostMarks = 8;
constexpr Stack stacks[] = {{{0x80046F70}, {0x80046F78}, 150, {0x800478D8}, {0x80046F6C}},
                            {{0x80046D18}, {0x80046D20}, 32, {0x80046F20}, {0x80047918}}};
constexpr const Stack &bottom = stacks[kHeapBottom], &top = stacks[kHeapTop];

constexpr Ptr<Ram<u32>> heap_start{0x80046F64};
constexpr Ptr<Ram<u32>> scratchpad{0x1F800000};

u32 add_block(const Stack& stack, u32 address, u32 size, u8 flags, Text name) {
    const u16 index = stack->blocks;
    HeapBlock& block = stack.block[index];
    block.name = name;
    block.index = index;
    block.flags = flags;
    block.size = size;
    block.address = address;
    stack->blocks = index + 1;
    *heap_free -= size;
    return flags & kHeapSegment ? address | 1u << 31 : address;
}

u32 sys_heap_alloc_bottom(u32 size, u8 flags, Text name) {
    if (bottom->blocks >= bottom.most_blocks) return 0;
    const u32 address = bottom->edge;
    bottom->edge += size;
    return add_block(bottom, address, size, flags, name);
}
u32 sys_heap_alloc_top(u32 size, u8 flags, Text name) {
    if (top->blocks >= top.most_blocks) return 0;
    top->edge -= size;
    return add_block(top, top->edge, size, flags, name);
}

constexpr u32 whole_words(u32 size) { return (size + 3) & ~3u; }

}  // namespace

void sys_heap_init() {
    for (const Stack& stack : stacks) {
        stack->blocks = stack->marks = 0;
        *stack.flag = 0;
    }
    *heap_start = bottom->edge = program_heap->start & 0xFFFFFF;
    *heap_free = program_heap->size & ~3u;
    top->edge = *heap_start + *heap_free;
    sys_fill32(scratchpad, 0, 256);
}

u32 sys_heap_alloc(u32 size, u8 flags, Text name) {
    size = whole_words(size);
    if (size == 0 || size > *heap_free) return 0;
    return flags & kHeapTop ? sys_heap_alloc_top(size, flags, name) : sys_heap_alloc_bottom(size, flags, name);
}

void sys_heap_free(u32 address, HeapStack which) {
    if (which > kHeapTop) return;
    const Stack& stack = stacks[which];
    const Ptr<HeapBlock> block = stack.newest();
    if (!block || block->address != address) return;
    stack->blocks -= 1;
    stack->edge = which == kHeapTop ? address + block->size : address;
    *heap_free += block->size;
}

void sys_heap_resize_last(u32, u32 size) {
    const Ptr<HeapBlock> block = bottom.newest();
    if (!block) return;
    const u32 more = (size ? whole_words(size) : 4) - block->size;
    block->size += more;
    bottom->edge += more;
    *heap_free -= more;
}

void sys_heap_resize_last_top(u32 start, u32 new_start) {
    const Ptr<HeapBlock> block = top.newest();
    if (!block) return;
    const u32 more = start - new_start;
    block->size += more;
    block->address -= more;
    top->edge -= more;
    *heap_free -= more;
}

// A mark too many is only counted: its release frees nothing, and the others keep their order.
void sys_heap_mark(HeapStack which) {
    if (which > kHeapTop) return;
    const Stack& stack = stacks[which];
    const u32 index = stack->marks;
    stack->marks += 1;
    if (index >= kMostMarks) return log_once("heap marks", "heap: more than %u marks at a time\n", kMostMarks);
    stack.mark[index].blocks = stack->blocks;
    stack.mark[index].edge = stack->edge;
}

void sys_heap_release(HeapStack which) {
    if (which > kHeapTop || stacks[which]->marks == 0) return;
    const Stack& stack = stacks[which];
    const u32 index = stack->marks -= 1;
    if (index >= kMostMarks) return;
    const HeapMark& mark = stack.mark[index];
    *heap_free += which == kHeapTop ? mark.edge - stack->edge : stack->edge - mark.edge;
    stack->edge = mark.edge;
    stack->blocks = u16(mark.blocks);
}

void sys_heap_flag_set(HeapStack which) {
    if (which <= kHeapTop) *stacks[which].flag = 1;
}
void sys_heap_flag_clear(HeapStack which) {
    if (which <= kHeapTop) *stacks[which].flag = 0;
}

void sys_fill16(Ptr<Ram<u16>> to, u16 value, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = value;
}
void sys_fill32(Ptr<Ram<u32>> to, u32 value, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = value;
}
void sys_copy16(Ptr<Ram<u16>> to, Ptr<Ram<u16>> from, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = from[i];
}
void sys_copy32(Ptr<Ram<u32>> to, Ptr<Ram<u32>> from, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = from[i];
}

static const TranslatedFunctions functions(kSys, {
    {0x8003C660, translated<sys_heap_init>},
    {0x8003C6F8, translated<sys_heap_alloc>},
    {0x8003C768, translated<sys_heap_alloc_bottom>},
    {0x8003C7EC, translated<sys_heap_alloc_top>},
    {0x8003C870, translated<sys_heap_free>},
    {0x8003C938, translated<sys_heap_resize_last>},
    {0x8003C9A8, translated<sys_heap_resize_last_top>},
    {0x8003CA00, translated<sys_heap_mark>},
    {0x8003CA60, translated<sys_heap_release>},
    {0x8003CB14, translated<sys_heap_flag_set>},
    {0x8003CB48, translated<sys_heap_flag_clear>},
    {0x8003CB78, translated<sys_fill16>},
    {0x8003CB94, translated<sys_fill32>},
    {0x8003CBAC, translated<sys_copy16>},
    {0x8003CBCC, translated<sys_copy32>},
});
