// The game's free memory. Its blocks come from two stacks that grow towards each other: what stays lies at the bottom,
// what is soon given back at the top. Only the newest block of a stack can be freed, or everything since a mark.
//
//     sys_heap_mark(kHeapBottom);
//     const u32 block = sys_heap_alloc(size, kHeapBottom, name);
//     sys_heap_release(kHeapBottom);
#pragma once
#include "console/calls.h"

enum HeapStack : u8 { kHeapBottom, kHeapTop };
constexpr u8 kHeapSegment = 2;  // beside the stack: the address has bit 31 set. Who frees the block leaves it out

void sys_heap_init();
u32 sys_heap_alloc(u32 size, u8 stack_and_segment, Text name);  // 0: no room, or nothing was asked for
void sys_heap_free(u32 block, HeapStack);
inline constexpr Ptr<Ram<u32>> heap_free{0x80046F68};  // bytes

void sys_heap_mark(HeapStack);  // at most 8 at a time
void sys_heap_release(HeapStack);

// The newest block of a stack keeps its outer end and gets another size.
void sys_heap_resize_last(u32 block, u32 size);  // at the bottom
void sys_heap_resize_last_top(u32 start, u32 new_start);

void sys_heap_flag_set(HeapStack);  // around the loading of a screen. Nobody asks
void sys_heap_flag_clear(HeapStack);

// Memory in half-words and words, upwards.
void sys_fill16(Ptr<Ram<u16>> to, u16 value, u32 count);
void sys_fill32(Ptr<Ram<u32>> to, u32 value, u32 count);
void sys_copy16(Ptr<Ram<u16>> to, Ptr<Ram<u16>> from, u32 count);
void sys_copy32(Ptr<Ram<u32>> to, Ptr<Ram<u32>> from, u32 count);
