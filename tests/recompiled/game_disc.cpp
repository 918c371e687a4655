#include "tests/recompiled/game_disc.h"

#include <algorithm>

void GameDisc::insert() {
    disc_add_game(disc, members, modules);
    ASSERT_TRUE(disc_open_image(disc.write(folder.path, "game")));
}

void GameDisc::boot(CpuState& cpu) const {
    std::fill_n(memory.ram + 0x10000, sizeof memory.ram - 0x10000, 0);
    kernel_boot(cpu, disc_read_file(kBootFile));
}
