#include "host/pacing.h"
#include "host/settings.h"

#include <gtest/gtest.h>

namespace {

struct Pacing : testing::Test {
    const double game_rate = pace_game_rate;
    Pacing() {
        settings = Settings();
        pace_set_fast(false);
        pace_fast_loading_stop();
        pace_fast_loading_step();
    }
    ~Pacing() override {
        pace_game_rate = game_rate;
        pace_set_fast(false);
    }
};

TEST_F(Pacing, TheScreenIsFollowedOnlyWhenItIsNear) {
    EXPECT_EQ(pace_screen_rate(120, 59.94), 60);
    EXPECT_EQ(pace_screen_rate(75, 59.94), 0);
    EXPECT_EQ(pace_screen_rate(0, 59.94), 0);
    EXPECT_EQ(pace_screen_rate(30, 59.94), 0);
}

TEST_F(Pacing, AFrameFarTooLateIsNotCaughtUp) {
    pace_game_rate = 10;
    pace_frame_wait();
    pace_shift_deadline(-5'000'000);
    pace_take_wait_time();
    pace_frame_wait();
    EXPECT_EQ(pace_take_wait_time(), 0);
    pace_frame_wait();
    EXPECT_GT(pace_take_wait_time(), 0);
}

TEST_F(Pacing, UnpacedFramesShowThemselvesAndDoNotWait) {
    static std::vector<double> shown;
    pace_set_fast(true);
    pace_take_wait_time();
    pace_between_frames(240, [](double fraction) { return shown.push_back(fraction), true; });
    EXPECT_EQ(shown, std::vector<double>{1.0});
    EXPECT_EQ(pace_take_wait_time(), 0);
}

TEST_F(Pacing, TheSoundQueueIsHeldByItsSpeed) {
    const AudioRegulation empty = pace_audio_regulator(100);
    EXPECT_EQ(empty.silence, 1436u);
    EXPECT_TRUE(empty.submit);
    EXPECT_EQ(pace_audio_regulator(2 * 256).silence, 1024u) << "the card plays the last of them by now";
    EXPECT_EQ(pace_audio_regulator(3 * 256).silence, 0u);
    EXPECT_FALSE(pace_audio_regulator(5376).submit);
    const auto speed_at = [](u32 queued) {
        for (int block = 0; block < 20000; ++block) pace_audio_regulator(queued);
        return pace_audio_regulator(queued).speed;
    };
    EXPECT_DOUBLE_EQ(speed_at(5000), 1.005);
    EXPECT_DOUBLE_EQ(speed_at(600), 0.995);
}

TEST_F(Pacing, UnpacedSoundIsHeardOnlyWhileLoading) {
    pace_set_fast(true);
    EXPECT_FALSE(pace_audio_should_submit(0, 900));
    EXPECT_EQ(pace_audio_regulator(100).silence, 0u);
}

}  // namespace
