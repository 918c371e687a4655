// An MP3 file that holds one steady tone: a single line of the spectrum, whose sign turns as the tone's phase does.
#pragma once
#include "host/types.h"

#include <vector>

constexpr double kMp3ToneLine = 9.5;  // of 576 up to half the sample rate
inline double mp3_tone_hz(u32 rate) { return kMp3ToneLine * rate / 1152; }

class Mp3Tone {
    std::vector<u8> bytes_;
    u32 bits_ = 0;

    void put(u32 value, u32 count) {
        for (; count > 0; --count, ++bits_) {
            if (bits_ % 8 == 0) bytes_.push_back(0);
            bytes_.back() |= u8((value >> (count - 1) & 1) << (7 - bits_ % 8));
        }
    }

    // Lines of -1, 0 and 1 alone come in fours: here zeros for lines 0 to 7, then line 9.
    static constexpr u32 kGranuleBits = 4 + 4 + 4 + 1;
    void granule_header() {
        put(kGranuleBits, 12), put(0, 9), put(210, 8);  // nothing but such fours; how loud it is
        put(0, 4), put(0, 1), put(0, 22), put(0, 2);    // no scale factors, long blocks, no regions
        put(1, 1);                                      // fours are written as they are, inverted
    }
    void granule(bool negative) { put(0xF, 4), put(0xF, 4), put(0xB, 4), put(negative, 1); }

public:
    static std::vector<u8> make(u32 frames, bool at_48000 = false) {
        Mp3Tone tone;
        const u32 frame_bits = 8 * (144 * 32000 / (at_48000 ? 48000 : 44100));
        for (u32 frame = 0; frame < frames; ++frame) {
            const u32 start = tone.bits_;
            tone.put(0xFFFB, 16), tone.put(1, 4), tone.put(at_48000 ? 1 : 0, 2), tone.put(0, 2), tone.put(0xC0, 8);
            tone.put(0, 9 + 5 + 4);
            for (int i = 0; i < 2; ++i) tone.granule_header();
            for (u32 i = 0; i < 2; ++i) tone.granule((frame * 2 + i + 1) / 2 % 2);
            while (tone.bits_ < start + frame_bits) tone.put(0, 1);
        }
        return tone.bytes_;
    }
};
