#include "tests/recompiled/game_disc.h"

#include "sys/files.h"

#include <algorithm>
#include <vector>

void GameDisc::insert() {
    disc_add_game(disc, members, modules);
    ASSERT_TRUE(disc_open_image(disc.write(folder.path, "game")));
}

void GameDisc::insert_into_battle(CpuState& cpu) {
    const std::vector<u8> battle(memory.ram, std::end(memory.ram));
    insert();
    std::ranges::copy(battle, memory.ram);
    sys_file_init(cpu, {0x80038F90});
}

void GameDisc::boot(CpuState& cpu) const {
    std::fill_n(memory.ram + 0x10000, sizeof memory.ram - 0x10000, 0);
    kernel_boot(cpu, disc_read_file(kBootFile));
}
