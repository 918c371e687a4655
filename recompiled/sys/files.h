// The files inside the game's data file, by number. They come into the heap while the game goes on, one at a time.
//
//     const u32 block = sys_file_load_start(cpu, number, kHeapTop);
//     sys_file_load_wait(cpu);
//     ...
//     sys_heap_free(block, kHeapTop);
#pragma once
#include "sys/heap.h"

u32 sys_file_load_start(CpuState&, s16 number, u8 stack_and_segment);  // the block; 0: no room, and nothing is read
void sys_file_load_wait(CpuState&);

u32 sys_file_entry_size(s16 number);
Text sys_file_name(s16 number);

// Archives: a file that holds others, by name.
constexpr u32 kBindMark = 0x444E4942;  // "BIND"
struct BindArchive {
    Ram<u32> mark;
    Ram<u16> entries, unused;
};
struct BindEntry {
    Ram<u8> name[32];
    Ram<u32> offset, size;  // from the archive's start
};
static_assert(sizeof(BindEntry) == 40);
inline Ptr<BindEntry> bind_entries(Ptr<BindArchive> archive) { return {(archive + 1).address}; }

Ptr<BindArchive> sys_file_load_bind(CpuState&, s16 number, u32 stack);  // waits. Null: there is no room, or it is none
Ptr<BindEntry> sys_bind_find(Ptr<BindArchive>, Text name);              // null: it is not there

void sys_file_init(CpuState&, Text name);  // of the data file
