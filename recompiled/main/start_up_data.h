// What the game's start does with the data of its executable.
#pragma once
#include "console/calls.h"

// The game's own heap, between the program and the end of RAM.
struct ProgramHeap {
    Ram<u32> start, size;
};
inline constexpr Ptr<ProgramHeap> program_heap{0x80031118};
u32 sdk_heap_set_start(u32 start);  // its end stays. Gives the new size

void sdk_run_ctors_once(CpuState&);

u32 sdk_unpack_fixed_data(CpuState&, Ptr<Ram<u8>> to);  // 0x11000 bytes: the movie decoder's codes
