// The game's music. It is played once, when the disc is made, and streamed from there.
#pragma once
#include "host/types.h"
#include "tools/disc/disc_builder.h"

constexpr u32 kMusicChannels = 8;

// Files by the game's numbers for their lengths.
enum MusicFile : u32 { kBattleMusic, kOtherMusic = 2, kGameMusic = 1 };
u32 music_sectors(MusicFile, u32 channel);  // from the file's start to the channel's end

void add_music(DiscBuilder&);
