// The game's music. It is played once, when the disc is made, and streamed from there.
#pragma once
#include "host/types.h"
#include "tools/disc/disc_builder.h"
#include "tools/sound/recording.h"

constexpr Voice kMusicBox = {{0.62, 0.20, 0.02, 0.16}, 0.50, 0.24, 0.20};
constexpr Voice kPlucked = {{0.60, 0.26, 0.12, 0.04}, 0.20, 0.09, 0.14};
constexpr Voice kXylophone = {{0.74, 0.04, 0.22, 0.05}, 0.16, 0.26, 0.22};
constexpr Voice kLow = {{0.62, 0.40, 0.16, 0.06}, 0.38, 0.22, 0.22};

// All tunes are in one file: there a custom level's own music takes their place.
constexpr u32 kMusicChannels = 8;
constexpr u8 kBattleChannel = 7;

// The game has a table of lengths for each of the files that it could play, and looks for a tune's end at its own pace.
enum MusicLengths : u32 { kBattleLengths, kGameLengths, kOtherLengths };
u32 music_sectors(MusicLengths, u32 channel);  // from the file's start to the channel's end

void add_music(DiscBuilder&);
