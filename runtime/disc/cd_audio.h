// Sound from the disc. XA sectors, CD tracks and a level's own music become one queue at 44100 Hz, at most a second
// long, which the sound processor drains.
#pragma once
#include "host/types.h"

#include <span>

struct StereoFrame {
    s16 left, right;
    friend bool operator==(StereoFrame, StereoFrame) = default;
};
constexpr u32 kCdAudioRate = 44100;

void cd_audio_reset();
void cd_audio_push(StereoFrame);
void cd_audio_resample(std::span<const StereoFrame>, u32 rate);
StereoFrame cd_audio_take();         // silence when nothing waits
StereoFrame cd_audio_take_smooth();  // the same for the ear, 6 ms later: it begins and ends without a click

// How an XA sector's sound is coded, by its subheader.
struct XaCoding {
    bool stereo, eight_bits;
    u32 rate;
    u32 frames() const { return 4032 / (eight_bits ? 2 : 1) / (stereo ? 2 : 1); }
};
XaCoding xa_coding(const u8* sector);
std::span<const StereoFrame> xa_decode(const u8* sector);  // valid until the next call
