// What the game writes over the kernel's code when its geometry and memory-card libraries start. This kernel runs no
// code from RAM, but the words stay there, and the game reads some of them again through null pointers.
#pragma once
#include "console/calls.h"

void sdk_gte_patch_exception_handler(CpuState&);

// The memory cards' patches, in their order. Two of them leave the critical section entered.
u32 sdk_card_copy_kernel_fragment();
void sdk_card_patch_exception_handler(CpuState&);
void sdk_card_patch_pad_acknowledge(CpuState&);
void sdk_card_clear_kernel_word(CpuState&);
