// Puts a disc together that starts as the game's does: the program files, cut out of memory as data.h has laid them
// there, and the numbered files. There is no code on it, because the game's functions are C++.
#pragma once
#include "console/images.h"
#include "tools/disc/disc_builder.h"

#include <array>
#include <string>

using GameFiles = std::map<u32, DiscBuilder::Bytes>;  // the members of GOMMELS.DAT by the game's numbers
GameFiles game_files();                               // all that this disc has
GameFiles battle_files();                             // without the menus, which take long to paint

// Routines of the program, which the table of files names.
using GameModules = std::array<u32, 16>;
inline constexpr GameModules kGameModules = {0x80039784, 0x80039F78, 0x80039BAC, 0x80039CE0, 0x80039C64, 0x8003A018,
                                             0x8003B830, 0x80042498, 0x8003BC78, 0x8003C660, 0x8003B884, 0x80039AC0,
                                             0x80039F78, 0x80039F78, 0x80039F78, 0x80039844};

// What the console loads first: the main executable, and what lies in memory behind it up to `end`.
struct GameProgram {
    std::string name = kBootFile;
    u32 entry = 0x8001AB14, end = code_images[kMain].end;
    u32 heap_end = 0x200000;  // of the memory that the game knows of
};

// The executable, SYS.BIN and ENG.BIN are taken as they lie in memory now, the others laid anew.
void disc_add_game(DiscBuilder& disc, const GameFiles& files, const GameModules& modules = kGameModules,
                   const GameProgram& program = {});
