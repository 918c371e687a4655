// The movie decoder: run-length codes go in, pixels come out, while the game goes on.
#pragma once
#include "console/calls.h"

void sdk_mdec_reset(CpuState&, u32 mode);  // 0 also brings its tables; 1 only stops it

enum MovieDepth : u32 { kMovie15Bit = 0, kMovie24Bit = 1, kMovieOpaque = 2 };  // opaque: the top bit of 15-bit pixels
void sdk_mdec_in(CpuState&, Ptr<Ram<u32>> codes, u32 depth);  // the first word is the decoder's command
void sdk_mdec_out(CpuState&, u32 to, u32 words);

// They wait for a transfer, or ask whether it runs. -1: it did not end, and the decoder was stopped.
s32 sdk_mdec_in_sync(CpuState&, bool ask);
s32 sdk_mdec_out_sync(CpuState&, bool ask);

void sdk_mdec_in_callback(CpuState&, u32 callback);  // called at the end of a transfer
void sdk_mdec_out_callback(CpuState&, u32 callback);
