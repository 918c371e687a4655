#include "main/start_up_data.h"

#include "sdk/drawing/terrain_primitives.h"
#include "graphics/gte.h"
#include "tests/recompiled/game_fixture.h"

#include <vector>

namespace {

constexpr Ptr<Ram<u8>> packed{0x80031148}, unpacked{0x80100000};
constexpr u32 kSize = 0x11000;

struct StartUpData : GameFixture {
    // The first bytes of what comes out; later ones are differences.
    std::vector<u8> unpack(std::initializer_list<u8> stream) {
        for (u32 i = 0; u8 byte : stream) packed[i++] = byte;
        for (u32 i = 0; i < kSize + 8; ++i) unpacked[i] = 0;
        EXPECT_EQ(sdk_unpack_fixed_data(cpu, unpacked), 1u);
        return {unpacked[0], unpacked[1], unpacked[2], unpacked[3], unpacked[4], unpacked[5], unpacked[6], unpacked[7]};
    }
};

TEST_F(StartUpData, Unpacks) {
    using Bytes = std::vector<u8>;
    EXPECT_EQ(unpack({2, 'A', 'B', 'C', 0xF1, 0, 3, 0xFF, 0xFF}), (Bytes{'A', 'B', 'C', 'C', 'C', 'C', 'C', 0}));
    EXPECT_EQ(unpack({1, 'A', 'B', 0xF1, 1, 2, 0xF0, 2, 'X', 'Y', 'Z', 0xFF, 0xFF}),
              (Bytes{'A', 'B', 'A', 'B', 'A', 'X', 'Y', 'Z'}));
    EXPECT_EQ(unpacked[8], 'A');  // each half-word adds the one four before it
    EXPECT_EQ(unpacked[kSize - 8], 'A');
    EXPECT_EQ(unpacked[kSize], 0);
}

TEST_F(StartUpData, DamagedDataStaysInsideItsBuffer) {
    EXPECT_EQ(unpack({0, 'A', 0xF1, 9, 2, 0xFF, 0xFF})[1], 0);  // ten bytes back there is nothing
    for (u32 i = 0; i < kSize + 600; ++i) packed[i] = 0xEF;
    for (u32 i = 0; i < 8; ++i) unpacked[kSize + i] = 0;
    sdk_unpack_fixed_data(cpu, unpacked);
    EXPECT_EQ(unpacked[kSize], 0);
}

TEST_F(StartUpData, TheHeapKeepsItsEnd) {
    program_heap->start = 0x0F0000;
    program_heap->size = 0x10000;
    EXPECT_EQ(sdk_heap_set_start(0x80100000), 0u);
    EXPECT_EQ(program_heap->start, 0x100000u);
}

TEST_F(StartUpData, TextureCornersWrapAtAByte) {
    const Ptr<TextureCorners> corners{0x80100000};
    const Ptr<TextureEdges> edges{0x80100010};
    words(edges.address, {0x1400000A});  // (10, 0) and (0, 20)
    sdk_prim_set_uv_corners(corners, edges, 250, 10);
    EXPECT_EQ(*Ptr<Ram<u32>>{corners.address}, 0x0A040000u);
    EXPECT_EQ(*Ptr<Ram<u32>>{corners.address + 4}, 0x1E041EFAu);
}

TEST_F(StartUpData, FullLightLeavesAColourAsItIs) {
    for (const u32 background : {13, 14, 15}) gte_write_control(background, 0x1000);
    const Ptr<Ram<u32>> normal{0x80100000}, colour{0x80100010};
    words(colour.address, {0x7F102030});
    sdk_gte_normal_color_col(normal, colour, colour + 1);
    EXPECT_EQ(colour[1], 0x102030u);
}

}  // namespace
