// runtime/console/emulated_ram.h for code that runs on the console itself, where a pointer of the game is a pointer:
// nothing keeps an access inside the memory, and there is nobody who could watch a store but the console underneath.
#pragma once
#include "host/types.h"

struct EmulatedRam {
    static constexpr std::size_t kRamSize = 16 << 20;
    static u8* at(u32 address) { return reinterpret_cast<u8*>(address); }
    template <class T>
    static T* record_at(u32 address) {
        return reinterpret_cast<T*>(address);
    }
    static void watched(u32, u32, u32) {}
    static constexpr u8* ram = nullptr;
};
inline EmulatedRam memory;
