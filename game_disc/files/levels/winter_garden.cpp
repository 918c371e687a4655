// The winter garden: around a frozen pond lies snow, and whoever is cold warms up at a fire.
#include "game_disc/files/levels/levels.h"

namespace {

constexpr std::string_view kLetters = R"(
================================
================================
================================
================================
================================
================================
================================
================================
================================
================,,,,............
===============.,,,,.......i....
==============..,,i,.......,....
=============i............,,,...
============..............,,,...
===========....F....i.....q,..i,
==========..W:::..............,,
=========..::::::.............,,
=========..::::::.......n......,
=========i.::::::...............
=========..::::::..............a
=========..::g:::...............
=========.i.::::................
=========....................v..
=========.........a..........~~~
=========..,.........a......~~~~
=========.,,,..q.,,,,......~~~~~
=========.,,,....,,,,...v.~~~~~~
=========..,.....,,,,.....~~~~~~
=========................~~~~~~~
=========.,,,.n.........~~~~~~~~
=========.,,,...........~~~~~~~:
=========.,i,..........~~~~~~~::
=========............S.~~~~~~~::
)";

constexpr PlanPoint kBeacons[] = {{-11, 0}, {0, 11}, {11, 0}, {0, -11}};

// It is cold on the ice, and warm where the ground is bare: in its middle and at home. The computer's figures go to the
// middle of such a part, where no fire may stand.
constexpr s32 kFrost = -60, kFire = 45;
constexpr Climate kClimates[] = {
    {{-4, -4}, {2, 2}, kFire},     {{-22, 10}, {-15, 18}, kFire},   {{10, 15}, {18, 22}, kFire},
    {{15, -18}, {22, -10}, kFire}, {{-18, -22}, {-10, -15}, kFire}, {{-7, 3}, {7, 7}, kFrost},
    {{-7, -7}, {7, -3}, kFrost},   {{-7, -3}, {-3, 3}, kFrost},     {{3, -3}, {7, 3}, kFrost}};

}  // namespace

void add_winter_garden(GameFiles& files) {
    files[kFirstLevelFile + kWinterGarden] = level_file({
        .letters = kLetters,
        .turns = 4,
        .middle = 'g',
        .ground = kWinterGround,
        .wet = kIcy,
        .soil = kSnowy,
        .hills = {{{0, 0}, 12, -4, 9}, {{0, 0}, 4, 3, 2}, {{-9, 20}, 5, 7, 1}, {{-20, 6}, 4, 6, 1}},
        .parked = {{{-10, 12}, kMatchboxStands},
                   {{12, 10}, kMatchboxStands},
                   {{10, -12}, kMatchboxStands},
                   {{-12, -10}, kMatchboxStands}},
        .bases = {{-13, 13}, {12, -14}, {13, 12}, {-14, -13}},
        .blocks_fall = {{-7, 9}, {9, 7}, {7, -9}, {-9, -7}},
        .crates_fall = {{0, 6}, {6, 0}, {0, -6}, {-6, 0}, {-14, 4}, {4, 14}, {14, -4}, {-4, -14}},
    });
    files[kFirstScript + kLastOneWinsInWinter] = last_one_wins(kBeacons, {}, kClimates);
    files[kFirstScript + kKeepersWinInWinter] = keepers_win(kBeacons, {}, kClimates);
}
