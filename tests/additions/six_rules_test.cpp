#include "additions/six/auto_players.h"
#include "additions/six/base_order.h"
#include "additions/six/teams.h"
#include "additions/six/unit_room.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(SixSides, AreTakenInTurnAndNeverTheNeutralOne) {
    struct {
        u32 taken;
        int start, direction, side;
    } const kCases[] = {{0x1FF, 0, 1, -1}, {0, 3, 1, 4},     {0, 3, -1, 2},   {0, 12, 1, 0}, {0, -1, 1, 0},
                        {0x80, 7, 1, 8},   {0x180, 7, 1, 0}, {0x17, 0, 1, 5}, {1, 0, -1, 8}};
    for (const auto& [taken, start, direction, side] : kCases)
        EXPECT_EQ(free_side(taken, start, direction), side) << taken << " from " << start;
}

TEST(SixBases, AreDrawnAlikeEverywhereAndEachOnce) {
    std::array<u32, 4> first{};
    for (u32 frame = 0; frame < 400; ++frame) {
        const DrawnBases drawn = draw_bases(frame, 4);
        EXPECT_EQ(drawn.bases, draw_bases(frame, 4).bases);
        auto sorted = drawn.bases;
        std::ranges::sort(sorted);
        EXPECT_EQ(sorted, (std::array<u8, 8>{0, 1, 2, 3, 4, 5, 6, 7}));
        ++first[drawn.bases[0]];
    }
    EXPECT_GT(std::ranges::min(first), 60u) << "everybody gets every base";
}

TEST(SixBases, CanBeGivenByATest) {
    const auto given = drawn_bases_from_text("2,0", 4, 2);
    ASSERT_TRUE(given);
    EXPECT_EQ(given->bases, (std::array<u8, 8>{2, 0, 1, 3, 4, 5, 6, 7}));
    for (const char* wrong : {"2,2", "5,0", "1,0,2", "1,", "1, 0", "bases", ","})
        EXPECT_FALSE(drawn_bases_from_text(wrong, 4, 2)) << wrong;
    const auto seeded = drawn_bases_from_text("12345", 4, 2);
    ASSERT_TRUE(seeded);
    EXPECT_EQ(seeded->seed, 12345u);
    EXPECT_FALSE(seeded->is_given);
}

TEST(SixUnits, AreSharedOut) {
    const Crowd nobody{};
    EXPECT_EQ(unit_quota(nobody, 0, 6), 4u) << "24 for six";
    EXPECT_EQ(unit_quota(nobody, 0, 3), 3u);
    Crowd crowd{.in_play = 22, .units = {6, 6, 5, 5}};
    EXPECT_EQ(crowd.places_kept(), 2u);
    EXPECT_EQ(unit_quota(crowd, 4, 3), 1u) << "one place is for the last team";
    crowd.keeps_places = false;
    EXPECT_EQ(unit_quota(crowd, 4, 3), 2u);

    Crowd late{.in_play = 12, .units = {4, 2, 2, 2, 1, 1}};
    EXPECT_FALSE(has_room(late, 0)) << "a fifth";
    EXPECT_TRUE(has_room(late, 4));
    late.in_play = 22;
    EXPECT_FALSE(has_room(late, 1)) << "teams of one may still get a second";
    EXPECT_TRUE(has_room(late, 4));
    late.is_out[5] = true;
    EXPECT_TRUE(has_room(late, 4));
    EXPECT_FALSE(has_room(late, 4, true));
}

// As the game moves it, but a wall keeps it where it is.
TEST(SixPlayersOfATest, FindAWayAroundAWall) {
    AutoPlayer player;
    constexpr AutoPlayer::Place kHere{0, 0};
    constexpr AutoPlayer::Target kAhead{{0, 4000}, 0}, kBeside{{100, 0}, 1024};
    EXPECT_EQ(player.step(0, 0, kHere, kAhead), 0x10) << "up";
    bool strikes = false, turns = false;
    for (u32 tick = 1; tick < 8; ++tick) strikes |= player.step(0, tick, kHere, kBeside) & 0x8000;
    for (u32 tick = 8; tick < 60; ++tick) turns |= (player.step(0, tick, kHere, kAhead) & 0xF0) != 0x10;
    EXPECT_TRUE(strikes);
    EXPECT_TRUE(turns);
    EXPECT_EQ(player.step(0, 60, {}, {}), 0x4000) << "who is out wants to go on";
}

}  // namespace
