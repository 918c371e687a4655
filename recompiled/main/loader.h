// The game's program files. A table on the disc says where in memory each of them belongs.
#pragma once
#include "sdk/cd/cd_files.h"

enum GameFile : u32 { kSysFile, kEngFile, kMplrFile = 3, kMnuFile, kRotFile, kGameFile, kTutoFile, kGameFiles };

struct FileTableEntry {
    Ram<u8> path[32];
    Ram<u32> start, size;
    Ram<Ptr<Ram<u32>>> constructors, constructors_end;

    u32 end() const { return start + size; }
};
static_assert(sizeof(FileTableEntry) == 48);
inline constexpr Ptr<FileTableEntry> file_table{0x80010004};

// These end the program when the file is not on the disc: the game cannot go on without it.
void main_load_file_table(CpuState&, Text path);
void main_load_file(CpuState&, GameFile);  // and runs what it wants to have run first

void main_make_cd_path(Text name, Text path);  // "Name.dat" becomes "\NAME.DAT;1"
