// recompiled/functions.tsv lists every function of the game: its address, its code image and its one name.
#include "tests/recompiled/game_fixture.h"

#include <fstream>

namespace {

struct Registry : GameFixture {};

TEST_F(Registry, EveryFunctionOfTheLibrariesAndTheResidentLayerIsThere) {
    std::ifstream list(FUNCTION_LIST);
    ASSERT_TRUE(list);
    std::string line, address, image, name;
    std::getline(list, line);  // the columns' names
    int functions = 0;
    while (list >> address >> image >> name) {
        if (image != "main" && image != "sys") continue;
        EXPECT_TRUE(cpu_lookup(u32(std::stoul(address, nullptr, 16)))) << address << ' ' << name;
        ++functions;
    }
    EXPECT_EQ(functions, 387 + 168);
}

}  // namespace
