// Waiting for the console's vertical blank.
#pragma once
#include "console/calls.h"

inline constexpr Ptr<Ram<u32>> vertical_blanks{0x80034298};  // so far; the interrupt's handler counts

// Waits until `mode` blanks have passed since the last wait, at least one; 0: for the next one. Gives the scan lines
// since that last wait. Without waiting: 1 gives those lines, -1 the blanks so far.
u32 sdk_vsync(CpuState&, s32 mode);

// Called by sdk_callbacks_start. From then on up to eight callbacks run at every blank, in the order of their slots.
u32 sdk_install_vblank_handler(CpuState&);
