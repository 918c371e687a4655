// How loud a movie's sound is.
#pragma once
#include "console/calls.h"

enum SoundInput : u8 { kCdInput, kExternalInput };

struct InputVolume {
    Ram<s16> left, right;  // 0 to 127
};
void sdk_stream_get_volume(CpuState&, u8 input, Ptr<InputVolume>);
void sdk_stream_set_volume(CpuState&, u8 input, s16 left, s16 right);
