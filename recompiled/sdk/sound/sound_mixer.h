// What the chip mixes, and how loud: its voices all together, the disc's sound, and an input that the console leaves
// open.
#pragma once
#include "console/calls.h"

struct SpuCommonSettings {
    // What `chosen` names, 0 for all of it. The choices of an input follow each other as its fields do.
    enum Choice : u32 { kLeft = 1, kRight = 2, kLeftSweep = 4, kRightSweep = 8, kCd = 0x40, kExternal = 0x400 };
    enum InputChoice : u32 { kInputLeft = 1, kInputRight = 2, kInputReverb = 4, kInputMixed = 8, kWholeInput = 15 };

    struct Input {
        Ram<s16> left, right;
        Ram<u32> reverb, mixed;
    };
    Ram<u32> chosen;
    Ram<s16> left, right;
    Ram<u16> left_sweep, right_sweep;  // 0: none
    Ram<s16> left_now, right_now;      // of a sweep; only read
    Input cd, external;
};
static_assert(sizeof(SpuCommonSettings) == 40);

void sdk_spu_set_common_attr(Ptr<SpuCommonSettings>);
void sdk_spu_get_common_attr(Ptr<SpuCommonSettings>);  // all of it, as the chip has it
