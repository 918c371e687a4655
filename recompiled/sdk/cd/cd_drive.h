// The drive's start, and how loud its two sides sound.
#pragma once
#include "sdk/cd/cd_commands.h"

bool sdk_cd_init(CpuState&);

// 0x80 is as loud as the disc is.
struct CdVolumes {
    Ram<u8> left_to_left, left_to_right, right_to_right, right_to_left;
};
u32 sdk_cd_mix(Ptr<CdVolumes>);
