#include "host/files.h"
#include "host/pictures.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

u32 big_endian(const std::vector<u8>& bytes, std::size_t at) {
    return u32(bytes[at]) << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 | bytes[at + 3];
}

// Takes the file apart as a reader of the format would, and gives back its rows.
std::vector<u8> rows_of(const std::vector<u8>& png, u32& width, u32& height) {
    std::vector<u8> stream, rows;
    for (std::size_t at = 8; at < png.size();) {
        const u32 size = big_endian(png, at);
        const std::string type(png.begin() + at + 4, png.begin() + at + 8);
        EXPECT_EQ(big_endian(png, at + 8 + size), ~platform_crc32(&png[at + 4], size + 4, ~0u)) << type;
        if (type == "IHDR") width = big_endian(png, at + 8), height = big_endian(png, at + 12);
        if (type == "IDAT") stream.assign(png.begin() + at + 8, png.begin() + at + 8 + size);
        at += size + 12;
    }
    EXPECT_EQ((stream[0] << 8 | stream[1]) % 31, 0);
    std::size_t at = 2;
    for (bool last = false; !last;) {
        last = stream[at];
        const u32 size = stream[at + 1] | stream[at + 2] << 8;
        EXPECT_EQ(size ^ 0xFFFF, u32(stream[at + 3] | stream[at + 4] << 8));
        rows.insert(rows.end(), stream.begin() + at + 5, stream.begin() + at + 5 + size);
        at += 5 + size;
    }
    EXPECT_EQ(at + 4, stream.size());
    u32 a = 1, b = 0;
    for (const u8 byte : rows) a = (a + byte) % 65521, b = (b + a) % 65521;
    EXPECT_EQ(big_endian(stream, at), b << 16 | a);
    return rows;
}

TEST(Png, HoldsThePictureWithoutItsFourthByte) {
    EXPECT_EQ(~platform_crc32("123456789", 9, ~0u), 0xCBF43926);
    const std::string path = testing::TempDir() + "bild_ü_" + std::to_string(getpid()) + ".png";
    // Rows of 1 + 3 x width bytes: exactly one stored block, one byte more, and several.
    for (const auto& [width, height] : {std::pair(1456u, 15u), std::pair(21845u, 1u), std::pair(300u, 200u)}) {
        const u32 pitch = 4 * width + 8;
        std::vector<u8> pixels(pitch * height);
        for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = u8(i * 7 + i / 251);
        ASSERT_TRUE(platform_write_png(path, pixels.data(), width, height, pitch));
        std::vector<u8> png;
        files_read(path, png);
        u32 read_width = 0, read_height = 0;
        const std::vector<u8> rows = rows_of(png, read_width, read_height);
        ASSERT_EQ(rows.size(), height * (3 * width + 1));
        EXPECT_EQ(read_width, width);
        EXPECT_EQ(read_height, height);
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x)
                for (u32 c = 0; c < 3; ++c)
                    ASSERT_EQ(rows[y * (3 * width + 1) + 1 + 3 * x + c], pixels[y * pitch + 4 * x + c])
                        << x << "," << y;
    }
    files_remove(path);
    EXPECT_FALSE(platform_write_png("/no/such/folder/x.png", "abcd", 1, 1, 4));
}

std::vector<s64> frames_taken(ScreenshotPlan plan, s64 last) {  // a vertical blank a frame
    std::vector<s64> taken;
    for (s64 frame = 1; frame <= last; ++frame)
        if (plan.due(frame, frame)) taken.push_back(frame);
    return taken;
}

TEST(Screenshots, AreTakenAsPlanned) {
    using Frames = std::vector<s64>;
    EXPECT_EQ(frames_taken(ScreenshotPlan::from_text(0, "", ""), 500), Frames{});
    EXPECT_EQ(frames_taken(ScreenshotPlan::from_text(0, "10,20x30", ""), 500), (Frames{10, 20, 30}));
    EXPECT_EQ(frames_taken(ScreenshotPlan::from_text(200, "", ""), 500), (Frames{200, 400}));
    const ScreenshotPlan vblanks = ScreenshotPlan::from_text(0, "", "100:2 50:1");
    EXPECT_EQ(frames_taken(vblanks, 500), (Frames{100, 101, 102}));  // the second waits for the first
    EXPECT_FALSE(vblanks.vblank_near(97));
    EXPECT_TRUE(vblanks.vblank_near(98));
}

TEST(Screenshots, ThoseOfEarlierSessionsStay) {
    const std::string folder = program_folder() + "screenshots/", earlier = folder + "shot_0000.png";
    files_create_directories(folder);
    ASSERT_TRUE(files_write(earlier, std::vector<u8>{7}));
    platform_save_screenshot("abcd", 1, 1, 4);
    std::vector<u8> kept;
    files_read(earlier, kept);
    EXPECT_EQ(kept, std::vector<u8>{7});
    EXPECT_EQ(files_list(folder, ".png").size(), 2u);
    std::filesystem::remove_all(path_from_utf8(folder));
}

}  // namespace
