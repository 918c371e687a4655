#include "additions/six/added_bases.h"
#include "additions/six/auto_players.h"
#include "additions/six/base_order.h"
#include "additions/six/base_sites.h"
#include "additions/six/drop_zones.h"
#include "additions/six/more_land.h"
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

TEST(SixBases, AreKnownForTheGamesOwnMaps) {
    const AddedBases hill = added_bases_of({3328, 2816});
    ASSERT_EQ(hill.bases.size(), 4u);
    EXPECT_EQ(hill.houses, 4u);
    EXPECT_EQ(hill.bases[3].base, (Place{3840, -1792}));
    EXPECT_EQ(added_bases_of({-13568, 13056}).zone_size, 6u);
    EXPECT_TRUE(added_bases_of({3328, 2817}).bases.empty());

    const AddedBases given = added_bases_from_text("100,200;-300,400", "0,4;9216,-1280;-9216,1024", "1,2,3,4,5,6");
    ASSERT_EQ(given.bases.size(), 2u);
    EXPECT_EQ(given.houses, 1u);
    EXPECT_EQ(given.zone_size, 4u);
    EXPECT_EQ(given.bases[0].flag_pole.turn, 6);
    EXPECT_EQ(given.bases[1].blocks_fall, (Place{-9216, 1024}));
}

TEST(SixBases, StandBetweenTheLevelsOwn) {
    const std::vector<Place> corners = {{-6656, 6656}, {6144, -7168}, {6656, 6144}, {-7168, -6656}},
                             two = {{0, 0}, {5000, 0}};
    const std::vector<Place> six = base_places(corners, {}, 6);
    ASSERT_EQ(six.size(), 6u);
    EXPECT_EQ(six[4], (Place{256, 6400})) << "in the north";
    EXPECT_EQ(six[5], (Place{-256, -6912})) << "in the south";
    EXPECT_EQ(base_places(corners, added_bases_of({3328, 2816}), 5)[4], (Place{-256, 4864}));
    EXPECT_EQ(base_places(two, {}, 4)[3], (Place{2304, 256}));
    EXPECT_TRUE(base_places({}, {}, 6).empty());
    EXPECT_EQ(nearest_site({0, 0}, [](Place at) { return at.x >= 1000; }), (Place{1280, -256}));
    EXPECT_EQ(nearest_site({0, 0}, [](Place) { return false; }), (Place{0, 0}));
}

TEST(SixBases, HaveBlocksFallBesideThem) {
    const std::vector<u16> cells = square_zone({9216, -1280}, 4);
    ASSERT_EQ(cells.size(), 16u);
    EXPECT_EQ(cells.front(), 57 * 128 + 98);
    EXPECT_EQ(cells.back(), 60 * 128 + 101);
    EXPECT_TRUE(square_zone({16000, 0}, 6).empty());
}

// An island in the open sea, with a lake on it and a pond in the lake's shape.
TEST(SixLand, GrowsIntoTheSeaAndLeavesLakes) {
    constexpr s32 kAcross = 128;
    constexpr u8 kWater = 0x10, kLand = 0x20;
    std::vector<u8> kinds;
    const auto is_sea = [](s32 column, s32 row) { return column < 30 || row < 30 || column >= 98 || row >= 98; };
    const auto is_lake = [](s32 column, s32 row) { return column >= 50 && column < 70 && row >= 50 && row < 70; };
    for (s32 i = 0; i < kAcross * kAcross; ++i)
        kinds.push_back(is_sea(i % kAcross, i / kAcross) || is_lake(i % kAcross, i / kAcross) ? kWater : kLand);
    const LandGained land = gain_land(kinds);
    EXPECT_EQ(land.kinds[0], 0) << "the sea";
    EXPECT_EQ(land.kinds[60 * kAcross + 60], kWater) << "the lake";
    EXPECT_EQ(land.kinds[40 * kAcross + 40], kLand);
    EXPECT_EQ(land.water - land.gained, 400u);
    EXPECT_TRUE(land.paved[0]);
    EXPECT_FALSE(land.paved[20 * 64 + 20]);
    EXPECT_GE(land.models[0], 0) << "as high as the nearest shore";
    EXPECT_EQ(land.models[20 * 65 + 20], -1);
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
    constexpr Place kHere{0, 0};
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
