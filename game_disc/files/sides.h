// The colours of the nine sides that teams can take, 0xRRGGBB.
#pragma once
#include "host/types.h"

constexpr u32 kSideColours[9] = {0xD84030, 0x3A6AD0, 0x38A850, 0xE8B830, 0x8A4AB0,
                                 0xE87828, 0x28A8A8, 0xE070B0, 0x909098};
