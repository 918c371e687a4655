// The game's interrupt callbacks: one handler for each of the console's interrupt sources.
//
// The kernel enters sdk_callbacks_resume on an interrupt. The handlers run there, between two instructions of whatever
// the game was doing: who waits for a word that a handler writes must read it again after every poll point.
#pragma once
#include "console/calls.h"

constexpr u32 kInterruptSources = 11;  // numbered as in console/interrupts.h

void sdk_reset_callbacks(CpuState&);
u32 sdk_set_interrupt_callback(CpuState&, u32 source, u32 handler);  // these give the handler that was there
u32 sdk_set_dma_callback(CpuState&, u32 channel, u32 handler);
u32 sdk_set_vsync_callback(CpuState&, u32 handler);
u32 sdk_set_vsync_callback_at(CpuState&, u32 position, u32 handler);

bool sdk_in_interrupt();
u16 sdk_swap_interrupt_mask(u16 mask);  // gives the old one; 0 keeps all handlers away

u32 sdk_callbacks_start(CpuState&);
u32 sdk_callbacks_stop(CpuState&);
u32 sdk_callbacks_restart(CpuState&);
