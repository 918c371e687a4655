// A disc that starts as the game's does. Its program files are cut out of RAM: they hold the data that GameFixture has
// laid there, and no code, because the game's functions are C++. So what is added to the fixture is on the disc too.
#pragma once
#include "game_disc/disc.h"
#include "tests/disc/test_disc.h"
#include "tests/recompiled/game_fixture.h"

struct GameDisc {
    TestFolder folder;
    DiscBuilder disc;   // for files beside the game's own
    GameFiles members;  // of GOMMELS.DAT
    GameModules modules = kGameModules;

    void insert();                       // puts all of it in, and the disc into the drive
    void insert_into_battle(CpuState&);  // the same; what a test has set up in memory stays, and files can be loaded
    void boot(CpuState&) const;          // the CPU is then ready for cpu_run_game
};
