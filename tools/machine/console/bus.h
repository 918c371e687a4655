// runtime/console/bus.h for code that runs on the console itself: the memory map is the machine's own.
#pragma once
#include "host/types.h"

inline u8 bus_read8(u32 address) { return *reinterpret_cast<volatile u8*>(address); }
inline u16 bus_read16(u32 address) { return *reinterpret_cast<volatile u16*>(address); }
inline u32 bus_read32(u32 address) { return *reinterpret_cast<volatile u32*>(address); }
inline void bus_write8(u32 address, u8 value) { *reinterpret_cast<volatile u8*>(address) = value; }
inline void bus_write16(u32 address, u16 value) { *reinterpret_cast<volatile u16*>(address) = value; }
inline void bus_write32(u32 address, u32 value) { *reinterpret_cast<volatile u32*>(address) = value; }
