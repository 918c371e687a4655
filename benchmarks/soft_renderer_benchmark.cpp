// Pixels a second of the software renderer, through the packets that the game sends.
#include "graphics/gpu.h"
#include "graphics/renderer.h"

#include <benchmark/benchmark.h>
#include <vector>

namespace {

constexpr u32 kSide = 128;

// A GPU coordinate word has y in its upper half: place(64, 256) is 0x01000040. An x above 65535
// would spill into y.
u32 place(u32 x, u32 y) { return y << 16 | x; }

// Draws a packet again and again. Its texture is a 4-bit page in the lower half of VRAM.
void draw(benchmark::State& state, const std::vector<u32>& packet, u32 pixels) {
    gpu_renderer = gpu_create_soft_renderer();
    gpu_reset();
    // The head of a copy into VRAM: the command, the corner, then the size in 16-bit units. 64 of
    // these hold 256 texels of 4 bits.
    std::vector<u32> texels{0xA0000000, place(0, 256), place(64, 256)};
    // Two halfwords go into a word, so 8,192 words follow the three of the head. The lowest digit
    // is the leftmost texel: colours 0, 1, 2, 3, over and over.
    texels.resize(3 + 64 * 256 / 2, 0x32103210);
    gpu_gp0_block(texels.data(), u32(texels.size()));
    // Sixteen colours, two to a word, go into row 511. That is the last row of the texture page,
    // so they must come after the texels. The quads stop at v = 128 and never read that row.
    const u32 colours[] = {0xA0000000, place(0, 511), place(16, 1), 0x12344321, 0x23455432, 0x34566543,
                           0x45677654, 0x56788765,    0x678A9876,   0x789BA987, 0x09ACBA98};
    gpu_gp0_block(colours, u32(std::size(colours)));
    for (auto _ : state) gpu_gp0_block(packet.data(), u32(packet.size()));
    state.SetItemsProcessed(state.iterations() * pixels);
    gpu_renderer.reset();
}

// Both belong in the upper half of a texture coordinate word. The colour table's row starts at bit
// 6 there, hence 22. Page bit 4 selects the lower half of VRAM.
constexpr u32 kClut = 511 << 22, kPage = 0x10 << 16;
const std::vector<u32> kFlat{0x28112233, place(0, 0), place(kSide, 0), place(0, kSide), place(kSide, kSide)};
const std::vector<u32> kShaded{0x38112233, place(0, 0),     0xFF0000, place(kSide, 0),
                               0x00FF00,   place(0, kSide), 0x0000FF, place(kSide, kSide)};
const std::vector<u32> kTexturedQuad{0x2C808080,      place(0, 0), kClut | 0x0000,      place(kSide, 0), kPage | 0x0080,
                                     place(0, kSide), 0x8000,      place(kSide, kSide), 0x8080};
const std::vector<u32> kBlended{0x2E606060,      place(0, 0), kClut | 0x0000,      place(kSide, 0), kPage | 0x0080,
                                place(0, kSide), 0x8000,      place(kSide, kSide), 0x8080};
// A sprite's packet has no room for a texture page, so the 0xE1 command sets it first.
const std::vector<u32> kSprite{0xE1000010, 0x64808080, place(0, 0), kClut, place(kSide, kSide)};
// With only 64 pixels, the work done once for each packet weighs far more than in the large quads.
const std::vector<u32> kSmall{0x2C808080,  place(0, 0), kClut | 0x0000, place(8, 0), kPage | 0x0008,
                              place(0, 8), 0x0800,      place(8, 8),    0x0808};

BENCHMARK_CAPTURE(draw, flat_quad, kFlat, kSide* kSide);
BENCHMARK_CAPTURE(draw, shaded_quad, kShaded, kSide* kSide);
BENCHMARK_CAPTURE(draw, textured_quad, kTexturedQuad, kSide* kSide);
BENCHMARK_CAPTURE(draw, textured_blended_quad, kBlended, kSide* kSide);
BENCHMARK_CAPTURE(draw, sprite, kSprite, kSide* kSide);
BENCHMARK_CAPTURE(draw, textured_quad_of_8_pixels, kSmall, 64);

}  // namespace
