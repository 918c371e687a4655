// The journey on the project's own disc.
#include "battle/models/motions.h"
#include "console/cards/cards.h"
#include "tests/recompiled/match/match_game.h"

#include <filesystem>
#include <unistd.h>

namespace {

constexpr u32 kAllStands = 110, kMuchTime = 600;  // frames

PadStep wait(u32 frames) {
    return {0, nullptr, [] {}, frames};
}

struct Journey : PlayedGame {
    const std::string cards = testing::TempDir() + "journey_" + std::to_string(getpid());

    Journey() { card_init(cards, cards); }
    ~Journey() override { std::filesystem::remove_all(cards); }
};

// All that it has in memory is as at the last visit, and what the menus find as if nobody had been away.
TEST_F(Journey, ComesBackAsItWas) {
    PadSteps new_player({{kPadLeft}, {kPadCross}, {kPadCross}, {kPadCross}, {kPadStart}, wait(kMuchTime)});
    const std::vector<PadStep> same_player = {{kPadLeft}, {kPadCross}, {kPadCross}, {kPadCross}, wait(kMuchTime)};
    PadSteps menus({});
    std::vector<std::vector<u32>> menus_took;
    std::vector<std::vector<u8>> visits;
    play(
        [&](u32 frame) {
            if (frame == 0) menus_took.push_back(taken());
            if (frame == 0) menus = same_player;
            return menus_took.size() == 1 ? new_player.take() : visits.size() < 3 && menus.take();
        },
        [](u32) { return false; },
        [&](u32 frame) {
            if (frame == kAllStands) {
                *motion_data_count = 0;  // counts until the next battle
                visits.emplace_back(memory.at(code_images[kEng].start), std::end(memory.ram));
            }
            hold(frame == kAllStands ? kPadTriangle : 0);
            return frame < kMuchTime;
        });
    ASSERT_EQ(visits.size(), 3u);
    EXPECT_TRUE(visits[1] == visits[2]);
    ASSERT_EQ(menus_took.size(), 4u);
    for (const std::vector<u32>& took : menus_took) EXPECT_EQ(took, menus_took[0]);
}

}  // namespace
