#include "host/display.h"
#include "host/hot_keys.h"
#include "host/present.h"
#include "host/settings.h"
#include "host/widescreen.h"

#include <gtest/gtest.h>

namespace {

struct Display : testing::Test {
    Display() {
        settings = Settings();
        widescreen = {};
    }
    ~Display() override { widescreen = {}; }
};

TEST_F(Display, ThePictureFitsTheWindowAsTheAspectSays) {
    using S = Settings;
    const struct {
        S::Aspect aspect;
        bool widened;
        u32 width, height, lines;
        double picture_width, picture_height;
    } cases[] = {
        {S::aspect_4_3, false, 1920, 1080, 240, 1440, 1080},   {S::aspect_4_3, false, 800, 1200, 240, 800, 600},
        {S::aspect_4_3, true, 1920, 1080, 240, 1920, 1080},    {S::aspect_16_9, false, 1600, 1000, 240, 1600, 900},
        {S::aspect_stretch, false, 1234, 567, 240, 1234, 567}, {S::aspect_wide, true, 2560, 1080, 240, 2560, 1080},
        {S::aspect_pixels, false, 1920, 1080, 240, 1280, 960}, {S::aspect_pixels, false, 1920, 1080, 480, 1280, 960},
        {S::aspect_pixels, false, 1920, 1080, 0, 1280, 960},   {S::aspect_pixels, false, 300, 150, 240, 200, 150},
    };
    for (const auto& c : cases) {
        settings.aspect = c.aspect;
        settings.widescreen_hack = c.widened;
        const PictureSize size = platform_picture_size(c.width, c.height, 320, c.lines);
        EXPECT_NEAR(size.width, c.picture_width, 1e-6) << c.aspect << " " << c.width << "x" << c.height;
        EXPECT_NEAR(size.height, c.picture_height, 1e-6) << c.aspect << " " << c.width << "x" << c.height;
    }
}

TEST_F(Display, AFlatPictureIs4To3AndTouchesTheWindowsEdges) {
    using S = Settings;
    settings.widescreen_hack = widescreen.flat_frame = true;
    for (const S::Aspect aspect : {S::aspect_16_9, S::aspect_wide, S::aspect_pixels}) {
        settings.aspect = aspect;
        const PictureSize beside = platform_picture_size(2560, 960, 320, 240);
        EXPECT_NEAR(beside.width, 1280, 1e-6) << aspect;
        EXPECT_NEAR(beside.height, 960, 1e-6) << aspect;
        const PictureSize above = platform_picture_size(640, 900, 320, 240);
        EXPECT_NEAR(above.width, 640, 1e-6) << aspect;
        EXPECT_NEAR(above.height, 480, 1e-6) << aspect;
    }
    settings.aspect = S::aspect_stretch;
    EXPECT_EQ(platform_picture_size(1000, 400, 320, 240).width, 1000);
}

TEST_F(Display, TheScaleFollowsTheWindowUntilAKeySetsIt) {
    settings.widescreen_hack = false;
    settings.aspect = Settings::aspect_4_3;
    platform_update_auto_scale(1920, 1080);
    EXPECT_EQ(platform_internal_scale(), 5);
    platform_hot_key(3, false);
    EXPECT_EQ(settings.resolution_scale, 6);
    for (int i = 0; i < 9; ++i) platform_hot_key(3, false);
    EXPECT_EQ(platform_internal_scale(), 8);
    for (int i = 0; i < 9; ++i) platform_hot_key(2, false);
    EXPECT_EQ(platform_internal_scale(), 1);

    EXPECT_EQ(platform_widescreen_2d_factor(1920, 1080), 0xC000);
    settings.aspect = Settings::aspect_wide;
    EXPECT_EQ(platform_widescreen_2d_factor(2400, 900), 0x8000);
    EXPECT_EQ(platform_widescreen_2d_factor(10000, 100), 0x4000);
    EXPECT_EQ(platform_widescreen_2d_factor(100, 100), 0x10000);
    EXPECT_EQ(platform_widescreen_2d_factor(100, 0), 0xC000);
}

TEST_F(Display, HotKeysChangeTheirSettings) {
    settings.anti_aliasing = Settings::ssaa8x;
    platform_hot_key(1, true);  // offline there is nobody to send an emote to
    EXPECT_EQ(settings.anti_aliasing, Settings::aa_off);
    platform_hot_key(10, true);
    EXPECT_TRUE(settings.show_fps);
    settings.frame_rate = 144;
    platform_hot_key(10, false);
    EXPECT_EQ(settings.frame_rate, 0);
    platform_hot_key(10, false);
    EXPECT_EQ(settings.frame_rate, 144);
    platform_hot_key(0, false);
    platform_hot_key(13, false);
}

}  // namespace
