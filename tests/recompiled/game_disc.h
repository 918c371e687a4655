// A disc that starts as the game's does. Its program files are cut out of RAM: they hold the data that GameFixture has
// laid there, and no code, because the game's functions are C++. So what is added to the fixture is on the disc too.
#pragma once
#include "tests/disc/test_disc.h"
#include "tests/recompiled/game_fixture.h"

struct GameDisc {
    TestFolder folder;
    DiscBuilder disc;                           // for files beside the game's own
    std::map<u32, DiscBuilder::Bytes> members;  // of GOMMELS.DAT, by the game's numbers
    u32 modules[16] = {0x80039784, 0x80039F78, 0x80039BAC, 0x80039CE0, 0x80039C64, 0x8003A018, 0x8003B830, 0x80042498,
                       0x8003BC78, 0x8003C660, 0x8003B884, 0x80039AC0, 0x80039F78, 0x80039F78, 0x80039F78, 0x80039844};

    void insert();               // puts all of it in, and the disc into the drive
    void boot(CpuState&) const;  // the CPU is then ready for cpu_run_game
};
