#include "host/windows/sound.h"
#include "tests/windows/windows_test.h"

namespace {

void play(int blocks) {
    s16 frames[512];
    std::fill(std::begin(frames), std::end(frames), s16(-1234));
    for (int i = 0; i < blocks; ++i) platform_audio_submit(frames, 256);
}

TEST(Sound, FollowsADeviceThatVanishes) {
    need_window();
    new_log();
    play(8);
    EXPECT_EQ(platform_audio_take_peak(), 1234);
    EXPECT_EQ(platform_audio_take_peak(), 0);
    EXPECT_FALSE(contains(new_log(), "audio:"));

    platform_audio_device_changed();
    play(8);
    EXPECT_EQ(new_log(), "audio: device changed or lost, reopening\naudio: output opened\n");
}

}  // namespace
