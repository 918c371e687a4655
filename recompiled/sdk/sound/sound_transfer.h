// Samples on their way into the chip's memory.
//
//     sdk_spu_set_transfer_addr(to);
//     sdk_spu_write(cpu, from, size);
//     sdk_spu_transfer_wait(cpu, true);
#pragma once
#include "console/calls.h"

u32 sdk_spu_set_transfer_addr(u32 address);  // gives it at the next unit of 8 bytes, or 0: nothing may be written there
u32 sdk_spu_write(CpuState&, u32 from, u32 size);  // how many bytes

enum SoundTransferMode : u32 { kTransferInBackground, kTransferAtOnce };
u32 sdk_spu_set_transfer_mode(u32 mode);

// Is the last transfer over? Only DMA takes its time.
bool sdk_spu_transfer_wait(CpuState&, bool wait);

// --- For the library's own files -----------------------------------------------------------------

void sdk_spu_open_transfer_event(CpuState&);
void sdk_spu_write_io(CpuState&, u32 from, u32 size);
void send_by_dma(CpuState&, u32 to, u32 from, u32 size);
bool transfer_event_came(CpuState&);  // waits for it; false: it did not come

// The address at the next unit goes into a register; kInUnits and kInBytes give it instead.
constexpr u32 kInUnits = ~0u, kInBytes = ~1u;
u32 sdk_spu_set_addr_reg(u32 number, u32 address);
