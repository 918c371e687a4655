// A memory card's own structure, sector by sector. Both functions wait for the card. They return 0 or a CardReport, and
// ask for each sector up to eight times.
#pragma once
#include "console/calls.h"

s32 sdk_card_format(CpuState&, u32 card);

enum CardFileFault : s32 { kCardFull = -1, kCardNotFormatted = -2, kCardFileExists = -3 };
s32 sdk_card_create_file(CpuState&, u32 card, Text name, u32 blocks);  // or a CardFileFault
