#include "tests/additions/hill.h"

#include "game_disc/files/levels/levels.h"

// It is known by where its first base stands.
GameFiles files_with_hill() {
    constexpr u32 kHalf = 32;
    std::string letters = "\n";
    for (u32 row = 0; row <= kHalf; ++row) letters += std::string(kHalf, '.') + '\n';
    letters[1 + 2 * (kHalf + 1) + 3] = 'H';
    letters[1 + 2 * (kHalf + 1) + 6] = 'F';
    GameFiles files = battle_files();
    files[kFirstLevelFile + kHillLevel] = level_file({.letters = letters,
                                                      .turns = 4,
                                                      .ground = kGardenGround,
                                                      .hills = {},
                                                      .parked = {},
                                                      .bases = {{7, 6}, {-7, -6}},
                                                      .bases_on_corners = true,
                                                      .blocks_fall = {{0, 0}},
                                                      .crates_fall = {{0, 4}}});
    return files;
}
