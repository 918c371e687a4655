// What the kernel's own files share. Everybody else finds what they need in kernel.h and kernel_calls.h.
#pragma once
#include "console/calls.h"

#include <initializer_list>
#include <span>
#include <string>
#include <vector>

// --- The kernel's functions: ordinary C++ functions, entered into its tables by the file that holds them

struct KernelFunction {
    u32 id;  // 0xB08 is B0:08
    HostFunction function;
};
class KernelFunctions {
public:
    KernelFunctions(std::initializer_list<KernelFunction> functions);
};

// --- Memory as the game names it to the kernel ---------------------------------------------------
// A block lies in the scratchpad or, by the address's low 24 bits, in RAM. Past the end it goes on at the start, and no
// block is longer than RAM.

std::vector<u8> kernel_read(u32 address, u32 size);
void kernel_write(u32 address, std::span<const u8> bytes);
void kernel_fill(u32 address, u8 value, u32 size);
std::string kernel_text(u32 address, u32 limit = 256);  // up to its NUL

// --- Handlers and events -------------------------------------------------------------------------

// Runs code of the game; the registers are the caller's to keep. False: it has returned from the exception.
bool kernel_run_handler(CpuState&, u32 address);
void kernel_deliver_event(CpuState&, u32 event_class, u32 spec);
void kernel_queue_event(u32 event_class, u32 spec);  // delivered 20000 CPU cycles later

void kernel_print_block(u32 from, u32 size);  // to the log

// --- Each part's own state -----------------------------------------------------------------------

void kernel_events_reset();
void kernel_exceptions_reset();
void kernel_files_reset();
void kernel_heap_reset();
void kernel_pads_reset();
void kernel_random_reset();
void kernel_pads_vblank();  // fills the game's pad buffers
