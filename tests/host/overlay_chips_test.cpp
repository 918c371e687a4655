#include "host/hooks.h"
#include "host/overlay_chips.h"
#include "host/settings.h"

#include <gtest/gtest.h>

namespace {

TEST(OverlayChips, FrameRateIsMeasuredOverHalfASecond) {
    FrameRate rate;
    constexpr s64 kFrequency = 10'000'000;
    bool measured = rate.sample(1000, kFrequency);
    for (s64 i = 1; i <= 144; ++i) {
        EXPECT_FALSE(measured);
        measured = rate.sample(1000 + i * kFrequency / 2 / 144 + (i == 144), kFrequency);
    }
    EXPECT_TRUE(measured);
    EXPECT_EQ(rate.per_second, 288);
    EXPECT_EQ(rate.frame_time, 347);
}

TEST(OverlayChips, PingsNameTheOtherPlayersAndTheirRoute) {
    NetPings pings{.players = 5,
                   .self = 1,
                   .ping_ms = {1500, 1, -1, 7, 42},
                   .route = {0, 0, 1, 2, 2},
                   .second_colour = {false, false, false, false, true},
                   .shown = {true, true, true, false, true}};
    const std::vector<OverlayLine> lines = overlay_ping_lines(pings);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[0].text, "P1 PING 999MS");
    EXPECT_EQ(lines[1].text, "P3 PING  --MS H");
    EXPECT_EQ(lines[2].text, "P5 PING  42MS S");
    EXPECT_EQ(lines[2].colour, 0xFF2896FFu);
    EXPECT_EQ(overlay_ping_chip(1920, 1080), nullptr);  // offline
}

TEST(OverlayChips, TheFpsChipBeginsWithoutANumber) {
    settings = Settings();
    EXPECT_EQ(overlay_fps_chip(1080), nullptr);
    settings.show_fps = true;
    EXPECT_EQ(overlay_fps_chip(0), nullptr);
    const OverlayPiece* chip = overlay_fps_chip(1080);
    ASSERT_NE(chip, nullptr);
    EXPECT_EQ(chip->width, 6 * std::string("HEADLESS --FPS").size() + 7);
}

}  // namespace
