#include "graphics/gte.h"

#include "graphics/world_vertices.h"
#include "host/settings.h"
#include "host/widescreen.h"

#include <gtest/gtest.h>
#include <array>
#include <fstream>
#include <map>
#include <sstream>

namespace {

struct Gte : testing::Test {
    Gte() {
        gte_reset();
        settings.widescreen_hack = false;
        world_vertices.precise = false;
    }
};

// What a real console answered to random registers, for every command.
TEST_F(Gte, AnswersAsTheHardware) {
    std::ifstream log(HARDWARE_ANSWERS "/gte.log");
    if (!log) GTEST_SKIP() << "the console's recorded answers (gte.log) are not here";
    std::map<u32, int> cases, wrong;
    for (std::string line; std::getline(log, line);) {
        if (line.empty() || line[0] == '#') continue;
        std::istringstream words(line);
        u32 command, written[64], answer[64];
        words >> std::hex >> command;
        for (u32& word : written) words >> word;
        for (u32& word : answer) words >> word;
        ASSERT_TRUE(words);

        gte_reset();
        for (u32 i = 0; i < 32; ++i) gte_write_data(i, written[i]);
        for (u32 i = 0; i < 32; ++i) gte_write_control(i, written[32 + i]);
        if (command) gte_execute(command);
        ++cases[command & 63];
        for (u32 i = 0; i < 64; ++i) {
            const u32 is = i < 32 ? gte_read_data(i) : gte_read_control(i - 32);
            if (is == answer[i]) continue;
            if (++wrong[command & 63] == 1)
                ADD_FAILURE() << "command " << std::hex << command << ", register " << std::dec << i << std::hex << ": "
                              << is << ", the console says " << answer[i];
        }
    }
    EXPECT_GE(cases.size(), 22u);
}

TEST_F(Gte, ProjectsAPoint) {
    for (u32 reg : {0u, 2u, 4u}) gte_write_control(reg, 0x1000);  // the unit matrix
    gte_write_control(7, 0x1000);                                 // one unit away
    gte_write_control(26, 0x100);
    gte_write_data(0, 0x80 << 16 | 0x100);
    gte_execute(0x80001);
    EXPECT_EQ(gte_read_data(19), 0x1000u);
    EXPECT_EQ(gte_read_data(14), 0x00080010u);

    settings.widescreen_hack = true;
    widescreen.factor = 0x8000;
    gte_execute(0x80001);
    EXPECT_EQ(gte_read_data(14), 0x00080008u) << "a picture twice as wide";
}

// Its normal keeps its length.
TEST_F(Gte, AWiderViewTurnsItsSidesOutwards) {
    const auto widened = [](s32 x, s32 z) {
        gte_widen_side_plane(x, z);
        return std::pair(x, z);
    };
    settings.widescreen_hack = true;
    widescreen.factor = 0xC000;
    EXPECT_EQ(widened(4096, 0), std::pair(4096, 0));
    EXPECT_EQ(widened(2896, 2896), std::pair(2457, 3276));
    EXPECT_EQ(widened(-2896, 2896), std::pair(-2457, 3276));
    widescreen.factor = 0x10000;
    EXPECT_EQ(widened(2896, 2896), std::pair(2896, 2896));
    widescreen.factor = 0xC000;
    settings.widescreen_hack = false;
    EXPECT_EQ(widened(2896, 2896), std::pair(2896, 2896));
}

}  // namespace
