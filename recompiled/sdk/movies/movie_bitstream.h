// A movie's frame as it comes from the disc becomes the run-length codes that the movie decoder takes.
#pragma once
#include "console/calls.h"

struct MovieFrame {
    Ram<u32> command;  // for the decoder; its lower half says how many words of codes follow
    Ram<u16> quantiser;
    Ram<u16> version;  // from 3 on a block's mean is told as the difference from the last one's
    Ram<u16> stream[2];
};

// What the next bits of the stream stand for.
struct VlcCodeTable {
    struct Mean {
        Ram<u16> length, difference_bits;
    };
    struct Levels {
        Ram<u32> first, more;  // the length in bits and a code; two more codes, 0: none
    };
    Mean luma[256], chroma[256];
    Levels levels[8192];  // by 13 bits. All 0: a long code, told by the 9 bits behind the first 8
    Ram<u32> long_levels[512];
};
static_assert(sizeof(VlcCodeTable) == 0x11000);

enum BitstreamAnswer : u32 {
    kFrameDecoded,
    kLimitReached  // it goes on when it is called with no frame
};
BitstreamAnswer sdk_mdec_decode_bitstream(CpuState&, Ptr<MovieFrame>, Ptr<Ram<u32>> out, Ptr<VlcCodeTable>);

// In words a call. Below 2: no limit. Gives the old one, in half-words.
u32 sdk_mdec_set_decode_limit(s32 words);
