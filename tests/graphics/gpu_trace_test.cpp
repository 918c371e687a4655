/*
 * Checks which frames are traced, how a block of texels is hashed, and that a texture is written
 * to disk once only. The frames come from an environment variable set while the program's globals
 * are built, so the tests share one choice. Frame numbers are fed in by hand, and the last test
 * ends on an untraced frame to switch tracing off.
 */
#include "graphics/gpu_trace.h"

#include "graphics/vram.h"
#include "host/files.h"

#include <gtest/gtest.h>
#include <cstdlib>

namespace {

// Read once a run, so before any test.
const int chosen = setenv("VG_GPU_TRACE", "100,200:2,7:0", 1);

TEST(GpuTrace, TracesTheFramesThatWereAskedFor) {
    std::string traced;
    for (u64 frame = 0; frame < 300; ++frame) {
        gpu_trace_frame(frame);
        if (gpu_trace_active()) traced += std::to_string(frame) + " ";
    }
    // A number alone stands for four frames, ":2" for two and ":0" for none.
    EXPECT_EQ(traced, "100 101 102 103 200 201 ");
}

// Known prompts are listed by this hash, so it must stay what it is.
TEST(GpuTrace, HashesColoursNotTheirEncoding) {
    const auto hash = [](u32 mask, s32 clut_x) {
        // Four texels of 4 bits share a word, lowest first, so column 20 begins at word 5 and
        // reads as 0, 1, 2, 3.
        gpu_vram[3][5] = 0x3210;
        for (u32 i = 0; i < 4; ++i) gpu_vram[9][clut_x + s32(i)] = u16(i * 0x111 | mask);
        return texel_block_hash({.clut = u16(9 << 6 | clut_x / 16)}, 20, 3, 4, 1);
    };
    u64 expected = 0x14650FB0739D0383;
    // Width and height go in first, then the four colours without their top bit. Neither that bit
    // nor the palette's place may change the result.
    for (const u64 value : {4u, 1u, 0u, 0x111u, 0x222u, 0x333u}) expected = (expected ^ value) * 0x100000001B3;
    EXPECT_EQ(hash(0, 32), expected);
    EXPECT_EQ(hash(0x8000, 64), expected);
}

TEST(GpuTrace, WritesEachTextureOnce) {
    const std::string folder = testing::TempDir() + "gpu_trace_test";
    std::filesystem::remove_all(folder);
    files_create_directories(folder);
    setenv("VG_SHOT_DIR", folder.c_str(), 1);
    gpu_trace_frame(100);
    Primitive sprite{.kind = Primitive::rectangle, .count = 1, .mode = kTextured, .width = 16, .height = 8};
    gpu_trace_record(sprite);
    const std::vector<std::string> written = files_list(folder, "_16x8.png");
    ASSERT_EQ(written.size(), 1u);
    // Removed so that a second writing would show up as a new file.
    files_remove(folder + "/" + written[0]);
    sprite.vertex[0].x = 50;
    gpu_trace_record(sprite);
    // A sprite 65 wide must leave no file at all, not even a first one.
    sprite.width = 65;
    gpu_trace_record(sprite);
    EXPECT_TRUE(files_list(folder, ".png").empty());
    gpu_trace_frame(0);
}

}  // namespace
