// GOMMELS.DAT, the file that holds most of the game's data: an index, then its members by number. The editions of the
// disc hold the same members under different numbers.
#pragma once
#include "disc/image.h"

#include <string_view>

// What the editions disagree on: index numbers, 0 where there is no such member.
struct DiscEdition {
    u32 levels;       // the first of the 48 level files
    u32 pictures[3];  // what the loading pictures are made from
    u32 first_cover;  // the maps' covers
};
const DiscEdition& disc_edition_of(std::string_view serial, std::string_view region);
const DiscEdition& disc_edition();  // of the disc that the program is built for

struct DataFileIndex {
    DiscFile file{};  // lba 0: not loaded
    std::vector<u8> bytes;
};
bool disc_load_dat_index(const char* subject);  // the subject: on whose behalf, for the log
const DataFileIndex& disc_dat_index();

struct DataFileMember {
    u32 lba, size;
    u32 sectors;  // its room, up to the next member
};
std::optional<DataFileMember> disc_find_dat_entry(u32 number);
std::optional<std::vector<u8>> disc_read_dat_entry(u32 number);
std::optional<std::vector<u8>> disc_read_level_entry(u32 number);  // levels by the numbers of the American edition

// The member that is an archive whose first file has this name.
std::optional<u32> disc_find_bind_entry(const std::string& first_file);

// For online play: tell discs apart by their levels, and by what else decides a battle.
void disc_take_levels_hash();
u64 disc_levels_hash();
u64 disc_battle_hash();  // reads some megabytes
