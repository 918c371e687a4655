// Levels that stand in the place of the disc's own: the one door between the drive and the levels it serves.
#pragma once
#include "host/types.h"

#include <atomic>
#include <string>
#include <vector>

// The custom level that is being played.
struct ServedLevel {
    std::string name;
    u64 package_hash;
    std::vector<u8> music;   // an MP3 file; empty: none
    s32 music_channel = -1;  // one of the disc's own tunes instead; -1: the game's choice
    u32 first_sector = ~0u;  // its made-up sectors lie from here on, behind the disc's own
};
inline std::atomic<const ServedLevel*> served_level = nullptr;  // set from any thread

// Gives `out` the sector that stands in the disc's place; false: the disc's own is read.
inline bool (*levels_read_sector)(u32 lba, u8* out) = nullptr;

void disc_load_levels();   // finds and builds them, when a disc is opened
void disc_reset_levels();  // when the console is reset: a picked extra map is forgotten, a custom level stays
