// The memory map: what the console's code reads and writes at any address.
#pragma once
#include "console/cpu.h"
#include "console/ram.h"

void bus_init();   // start-up
void bus_reset();  // soft reset

// Hardware registers and everything else that is neither RAM nor scratchpad.
u8 bus_io_read8(u32 address);
u16 bus_io_read16(u32 address);
u32 bus_io_read32(u32 address);
void bus_io_write8(u32 address, u8 value);
void bus_io_write16(u32 address, u16 value);
void bus_io_write32(u32 address, u32 value);

// The low address bits are dropped: the console's code never faults on them here.
template <class T>
inline u8* bus_memory(u32 address) {
    const u32 aligned = address & ~u32(sizeof(T) - 1);
    if ((address & 0x1FFFFFFF) < EmulatedRam::kRamSize) [[likely]]
        return memory.ram + (aligned & 0xFFFFFF);
    if ((address & 0x1FFFFC00) == 0x1F800000) return memory.scratchpad + (aligned & 0x3FF);
    return nullptr;
}
template <class T>
inline T bus_load(const u8* at) {
    T value;
    std::memcpy(&value, at, sizeof value);
    return value;
}
template <class T>
inline void bus_store(u8* at, T value) {
    memory.watched(u32(at - memory.ram), value, sizeof value);
    std::memcpy(at, &value, sizeof value);
}

inline u8 bus_read8(u32 address) {
    if (const u8* at = bus_memory<u8>(address)) [[likely]]
        return *at;
    return bus_io_read8(address);
}
inline u16 bus_read16(u32 address) {
    if (const u8* at = bus_memory<u16>(address)) [[likely]]
        return bus_load<u16>(at);
    return bus_io_read16(address);
}
inline u32 bus_read32(u32 address) {
    if (const u8* at = bus_memory<u32>(address)) [[likely]]
        return bus_load<u32>(at);
    return bus_io_read32(address);
}
inline void bus_write8(u32 address, u8 value) {
    if (u8* at = bus_memory<u8>(address)) [[likely]]
        return bus_store(at, value);
    bus_io_write8(address, value);
}
inline void bus_write16(u32 address, u16 value) {
    if (u8* at = bus_memory<u16>(address)) [[likely]]
        return bus_store(at, value);
    bus_io_write16(address, value);
}
inline void bus_write32(u32 address, u32 value) {
    if (u8* at = bus_memory<u32>(address)) [[likely]]
        return bus_store(at, value);
    bus_io_write32(address, value);
}

// LWL and its kin, MULT and DIV, as the CPU does them.
u32 cpu_lwl(u32 value, u32 address);
u32 cpu_lwr(u32 value, u32 address);
void cpu_swl(u32 address, u32 value);
void cpu_swr(u32 address, u32 value);
void cpu_mult(CpuState&, u32 a, u32 b);
void cpu_multu(CpuState&, u32 a, u32 b);
void cpu_div(CpuState&, u32 a, u32 b);
void cpu_divu(CpuState&, u32 a, u32 b);
