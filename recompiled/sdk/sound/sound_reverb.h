// The chip's reverb. It works in the upper part of the chip's memory, the more of it the longer it sounds.
#pragma once
#include "console/calls.h"

struct SpuReverbSettings {
    // What `chosen` names, 0 for all of it
    enum Choice : u32 { kMode = 1, kLeft = 2, kRight = 4, kDelay = 8, kFeedback = 16 };

    Ram<u32> chosen;
    Ram<u32> mode;             // 0 to 9, with kClearsMemory if it shall begin in silence
    Ram<s16> left, right;      // its depth
    Ram<u32> delay, feedback;  // 0 to 127, of the two modes that echo
};
static_assert(sizeof(SpuReverbSettings) == 20);
constexpr u32 kClearsMemory = 0x100;

// These give 0, or -1 and change nothing: there is no such mode, or its part of the memory is in use.
s32 sdk_spu_set_reverb_attr(CpuState&, Ptr<SpuReverbSettings>);  // a new mode has no depth yet
s32 sdk_spu_clear_reverb_area(CpuState&, u32 mode);

s32 sdk_spu_set_reverb_depth(Ptr<SpuReverbSettings>);
bool sdk_spu_set_reverb(u32 on);              // is it on now?
bool sdk_spu_reserve_reverb_area(bool keep);  // true: nobody else gets its memory
