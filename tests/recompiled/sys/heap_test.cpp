#include "sys/heap.h"

#include "main/start_up_data.h"
#include "tests/recompiled/game_fixture.h"

namespace {

struct Heap : GameFixture {
    static constexpr u32 kStart = 0x0011BFD4, kSize = 0x1000, kEnd = kStart + kSize;

    Heap() { start(kSize); }

    static void start(u32 size) {
        program_heap->start = 0x80000000 | kStart;
        program_heap->size = size;
        sys_heap_init();
    }
    static u32 take(u32 size, u32 flags) { return sys_heap_alloc(size, u8(flags), {}); }
};

TEST_F(Heap, StacksGrowTowardsEachOther) {
    EXPECT_EQ(take(0, kHeapBottom), 0u);
    for (u32 size = 1; size <= 4; ++size) EXPECT_EQ(take(size, kHeapBottom), kStart + 4 * (size - 1));
    EXPECT_EQ(take(16, kHeapTop), kEnd - 16);
    EXPECT_EQ(take(16, kHeapTop | kHeapSegment), 0x80000000 + kEnd - 32);
    EXPECT_EQ(*heap_free, kSize - 48);
    EXPECT_EQ(take(kSize - 47, kHeapTop), 0u);
    EXPECT_EQ(take(kSize - 48, kHeapTop), kStart + 16);
    EXPECT_EQ(take(1, kHeapBottom), 0u);
}

TEST_F(Heap, OnlyTheNewestBlockIsFreed) {
    for (const HeapStack stack : {kHeapBottom, kHeapTop}) {
        const u32 older = take(100, stack), newer = take(8, stack | kHeapSegment);
        sys_heap_free(older, stack);
        sys_heap_free(newer, stack);  // with bit 31 it is no block's address
        sys_heap_free(newer & 0xFFFFFF, HeapStack(2));
        EXPECT_EQ(*heap_free, kSize - 108);
        sys_heap_free(newer & 0xFFFFFF, stack);
        sys_heap_free(older, stack);
        sys_heap_free(older, stack);
        EXPECT_EQ(*heap_free, kSize);
    }
    EXPECT_EQ(take(kSize, kHeapTop), kStart);
}

TEST_F(Heap, StacksHoldSoManyBlocks) {
    for (const auto& [stack, most] : {std::pair(kHeapBottom, 150), std::pair(kHeapTop, 32)}) {
        for (int i = 0; i < most; ++i) ASSERT_TRUE(take(4, stack));
        EXPECT_EQ(take(4, stack), 0u);
    }
    EXPECT_EQ(*heap_free, kSize - 4 * 182);
}

// Also one mark more than there is room for, which must neither write over the heap's state nor free too early.
TEST_F(Heap, AReleaseFreesWhatCameSinceItsMark) {
    for (const HeapStack stack : {kHeapBottom, kHeapTop}) {
        const u32 kept = take(20, stack);
        std::vector<u32> free;
        for (u32 i = 0; i < 10; ++i) {
            free.push_back(*heap_free);
            sys_heap_mark(stack);
            take(8, stack);
            sys_heap_free(take(12, stack), stack);
        }
        for (u32 i = 10; i-- > 0;) {
            sys_heap_release(stack);
            EXPECT_EQ(*heap_free, free[std::min(i, 7u)] - (i >= 8 ? 24 : 0)) << i;
        }
        sys_heap_release(stack);
        sys_heap_free(kept, stack);
        EXPECT_EQ(*heap_free, kSize);
    }
}

TEST_F(Heap, TheNewestBlockChangesItsSize) {
    sys_heap_resize_last(0, 100);
    sys_heap_resize_last_top(0, 100);
    EXPECT_EQ(*heap_free, kSize);

    const u32 low = take(0x100, kHeapBottom), high = take(0x100, kHeapTop);
    sys_heap_resize_last(low, 0);
    EXPECT_EQ(take(4, kHeapBottom), low + 4);
    sys_heap_resize_last_top(high, high + 0x40);
    EXPECT_EQ(*heap_free, kSize - 8 - 0xC0);
    sys_heap_free(high + 0x40, kHeapTop);
    EXPECT_EQ(take(0x100, kHeapTop), high);
}

TEST_F(Heap, BlocksOfMemory) {
    const Ptr<Ram<u32>> at{0x80200000};
    sys_fill32(at, 7, 0);
    EXPECT_EQ(at[0], 0u);
    sys_fill32(at, 7, 3);
    sys_fill16({at.address + 2}, 0x8001, 2);
    sys_copy32(at + 3, at, 3);
    sys_copy16({at.address + 24}, {at.address + 2}, 1);
    EXPECT_EQ(at[3], 0x80010007u);
    EXPECT_EQ(at[4], 0x8001u);
    EXPECT_EQ(at[5], 7u);
    EXPECT_EQ(at[6], 0x8001u);
}

}  // namespace
