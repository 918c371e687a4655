#include "tests/additions/maps_of_the_game.h"

#include "game_disc/files/levels/levels.h"

// They are known by where their first base stands.
GameFiles files_with_maps_of_the_game() {
    constexpr u32 kHalf = 32, kShore = 4;
    std::string hill = "\n", island = "\n";
    for (u32 row = 0; row <= kHalf; ++row) {
        hill += std::string(kHalf, '.') + '\n';
        island += row < kShore ? std::string(kHalf, '=') : std::string(kShore, '=') + std::string(kHalf - kShore, '.');
        island += '\n';
    }
    for (std::string* letters : {&hill, &island}) {
        (*letters)[6 * (kHalf + 1) + 7] = 'H';
        (*letters)[6 * (kHalf + 1) + 10] = 'F';
    }
    GameFiles files = battle_files();
    const auto add = [&](u16 level, const std::string& letters, std::vector<Hill> hills, std::vector<PlanPoint> bases) {
        files[kFirstLevelFile + level] = level_file({.letters = letters,
                                                     .turns = 4,
                                                     .ground = kGardenGround,
                                                     .hills = std::move(hills),
                                                     .bases = std::move(bases),
                                                     .bases_on_corners = true,
                                                     .blocks_fall = {{0, 0}},
                                                     .crates_fall = {{0, 4}}});
    };
    add(kHillLevel, hill, {}, {{7, 6}, {-7, -6}});
    add(kIslandLevel, island, {{{-31, 0}, 3, -12, 1}}, {{-26, 26}, {26, 26}, {26, -26}, {-26, -26}});
    return files;
}
