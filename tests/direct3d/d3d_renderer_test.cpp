// Both renderers get the same work, and must leave the same VRAM.
#include "graphics/direct3d/d3d_renderer.h"
#include "graphics/gpu.h"
#include "graphics/renderer.h"
#include "host/platform.h"
#include "host/settings.h"
#include "tests/graphics/display_list.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <random>
#include <vector>

namespace {

using Picture = std::vector<u16>;

// The helpers are static because the free functions below use them too. They work on gpu_renderer
// and gpu_vram, which the tests share. A test that draws through gpu_renderer begins with start(),
// which makes a new card renderer, and the destructor takes it down again.
struct D3DRendererTest : testing::Test {
    static void SetUpTestSuite() {
        _putenv("VG_HIDDEN=1");
        // A static local, so that a repeated run of the suite keeps the one window.
        static const bool window = platform_create_window();
        ASSERT_TRUE(window);
    }
    ~D3DRendererTest() override { gpu_renderer.reset(); }

    static void start(int scale, Settings::AntiAliasing anti_aliasing = Settings::aa_off) {
        settings = {};
        // The settings are in place before the renderer is made. True colour is off because the
        // results are compared in the 15 bits of VRAM.
        settings.resolution_scale = scale;
        settings.anti_aliasing = anti_aliasing;
        settings.true_color = false;
        gpu_renderer = gpu_create_d3d_renderer();
        ASSERT_TRUE(gpu_renderer);
        gpu_reset();
    }

    static void run(const std::vector<u32>& packet) { gpu_gp0_block(packet.data(), u32(packet.size())); }
    static Picture read_back() {
        // The card draws into its own memory, and this call brings gpu_vram up to date. vram()
        // alone gives what gpu_vram holds at that moment.
        gpu_renderer->read_back(0, 0, kVramWidth, kVramHeight);
        return vram();
    }
    static Picture vram() { return {gpu_vram[0], gpu_vram[0] + kVramWidth * kVramHeight}; }

    // What the software renderer makes of it.
    static Picture run_in_software(const Picture& before, const std::vector<u32>& packet) {
        // The card's renderer is set aside, not destroyed, so its own picture survives. The
        // read-back has overwritten gpu_vram, so it must be set to the state before the packet
        // again. Afterwards it holds the software result.
        std::unique_ptr<Renderer> card = std::exchange(gpu_renderer, gpu_create_soft_renderer());
        std::memcpy(gpu_vram, before.data(), sizeof gpu_vram);
        run(packet);
        gpu_renderer = std::move(card);
        return vram();
    }
};

int difference(u16 a, u16 b) {
    // A different mask bit counts as 32, more than a colour can differ, so it passes none of the
    // tolerances. Otherwise the channel that is furthest off counts: 0x0421 against 0x0863 gives
    // 2.
    int largest = (a ^ b) & 0x8000 ? 32 : 0;
    for (const int shift : {0, 5, 10}) largest = std::max(largest, std::abs((a >> shift & 31) - (b >> shift & 31)));
    return largest;
}

struct Comparison {
    int drawn = 0, wrong = 0;

    void add(const Picture& before, const Picture& wanted, const Picture& found, int tolerance) {
        for (std::size_t i = 0; i < wanted.size(); ++i) {
            // A pixel counts as drawn if either renderer changed it, so one that only the card
            // touched is included. A pixel painted in its old colour is not.
            drawn += wanted[i] != before[i] || found[i] != before[i];
            wrong += difference(wanted[i], found[i]) > tolerance;
        }
    }
};

// Where an edge runs exactly through a pixel, or a texture coordinate lies exactly between two texels, the card may
// decide otherwise: that is a pixel here and there. Everything without slanted edges is exact.
struct Comparisons {
    Comparison textured, polygons, lines, blended, straight;

    void add(u32 command, const Picture& before, const Picture& wanted, const Picture& found) {
        // The command byte tells the kind: polygons from 0x20, lines from 0x40, rectangles from
        // 0x60. Value 4 in it means textured, value 2 blended. What is left, such as uploads and
        // opaque rectangles, goes to straight, where no difference is allowed.
        const bool polygon = command >= 0x20 && command < 0x40, line = command >= 0x40 && command < 0x60;
        const bool rectangle = command >= 0x60 && command < 0x80;
        // Quads and lines that cross themselves are blended twice.
        if (polygon && (command & 4)) textured.add(before, wanted, found, 2);
        else if (polygon) polygons.add(before, wanted, found, 2);
        else if (line) lines.add(before, wanted, found, 2);
        else if (rectangle && (command & 2)) blended.add(before, wanted, found, 1);
        else straight.add(before, wanted, found, 0);
    }
};

Comparisons compare_random_lists(u32 seeds, int packets) {
    Comparisons result;
    for (u32 seed = 0; seed < seeds; ++seed) {
        gpu_reset();
        DisplayList list(seed);
        Picture before = D3DRendererTest::vram();
        for (int i = 0; i < packets; ++i) {
            // The first eighth are uploads, 18 of 150, so that later packets find something in
            // VRAM to use as a texture.
            const std::vector<u32> packet = i < packets / 8 ? list.upload() : list.next();
            D3DRendererTest::run(packet);
            const Picture found = D3DRendererTest::read_back(),
                          wanted = D3DRendererTest::run_in_software(before, packet);
            result.add(packet[0] >> 24, before, wanted, found);
            // The card goes on from the software picture. Otherwise one wrong pixel would be
            // counted again after each later packet.
            if (found != wanted) gpu_renderer->upload(0, 0, kVramWidth, kVramHeight, wanted.data(), {});
            before = wanted;
        }
    }
    return result;
}

TEST_F(D3DRendererTest, DrawsWhatTheSoftwareRendererDraws) {
    start(1);
    const Comparisons result = compare_random_lists(8, 150);
    // The lower bounds make sure that the lists really draw. Without them, two renderers that do
    // nothing would pass.
    EXPECT_GT(result.straight.drawn, 1000000);
    EXPECT_EQ(result.straight.wrong, 0);
    EXPECT_GT(result.blended.drawn, 5000);
    EXPECT_EQ(result.blended.wrong, 0);
    for (const Comparison& slanted : {result.polygons, result.textured, result.lines}) {
        EXPECT_GT(slanted.drawn, 10000);
        EXPECT_LT(slanted.wrong, slanted.drawn / 50);
    }
}

// A read-back takes from each enlarged pixel the place where the console would have drawn it. Lines and slanted
// textures show more there than the console picks: see below.
TEST_F(D3DRendererTest, LargerTargetsGiveTheGameTheSamePixels) {
    const struct { int scale, packets; } runs[] = {{2, 80}, {4, 60}, {8, 30}};
    for (const auto [scale, packets] : runs) {
        start(scale);
        const Comparisons result = compare_random_lists(1, packets);
        EXPECT_EQ(result.straight.wrong + result.blended.wrong, 0) << scale;
        EXPECT_LE(result.polygons.wrong, result.polygons.drawn / 50) << scale;
    }
}

// --- The whole enlarged picture --------------------------------------------------------------------------

// The corner of VRAM that both renderers draw in, in colours from 0 to 31.
constexpr int kWidth = 60, kHeight = 60;
// The colours start at zero because scene_of adds them up from parts.
struct Scene {
    f32 colour[kHeight][kWidth][3] = {};

    f32 mean() const {
        f32 sum = 0;
        for (const auto& row : colour)
            for (const auto& pixel : row) sum += pixel[0] + pixel[1] + pixel[2];
        return sum / (kWidth * kHeight * 3);
    }
};

// Each pixel of the scene is the mean of scale x scale pixels, counted from column left. At scale
// 2 each of the four adds a quarter; at scale 1 the picture is only split into its channels.
Scene scene_of(const Picture& vram, int left, int scale) {
    Scene scene;
    for (int y = 0; y < kHeight * scale; ++y)
        for (int x = 0; x < kWidth * scale; ++x)
            for (int i = 0; i < 3; ++i)
                scene.colour[y / scale][x / scale][i] +=
                    f32(vram[std::size_t(y * kVramWidth + left + x)] >> 5 * i & 31) / f32(scale * scale);
    return scene;
}

// Drawn as a texture `scale` times as large, each of the enlarged pixels comes back by itself.
Scene scaled_down(int scale) {
    // The copy lies in the right half of VRAM, clear of the corner it is taken from. At scale 8 it
    // is 480 x 480 pixels, so a larger scale or scene would soon not fit. The page word means
    // texels of 15 bits at 0,0.
    constexpr u32 kLeft = 512, kPage = 0x0100 << 16;
    const u32 right = kLeft + u32(kWidth * scale), bottom = u32(kHeight * scale) << 16;
    // The corners go top left, top right, bottom left, bottom right, each as a position and a
    // texture word. Command 0x2D takes the texels unshaded, so the copy keeps their colours.
    D3DRendererTest::run({0x2D000000, kLeft, 0, right, kPage | kWidth, bottom | kLeft, kHeight << 8, bottom | right,
                          kHeight << 8 | kWidth});
    return scene_of(D3DRendererTest::read_back(), kLeft, scale);
}

// Whether the colour there is like one of the console's at that place or right beside it, or between them.
bool is_familiar(f32 colour, const Scene& wanted, int x, int y, int channel) {
    f32 lowest = 31, highest = 0;
    // The neighbourhood of 3 x 3 pixels is cut off at the border of the scene, so a corner pixel
    // is compared with four.
    for (int row = std::max(y - 1, 0); row <= std::min(y + 1, kHeight - 1); ++row)
        for (int column = std::max(x - 1, 0); column <= std::min(x + 1, kWidth - 1); ++column) {
            lowest = std::min(lowest, wanted.colour[row][column][channel]);
            highest = std::max(highest, wanted.colour[row][column][channel]);
        }
    return colour > lowest - 1.5f && colour < highest + 1.5f;
}

// This counts channels, not pixels: there are 60 * 60 * 3 = 10800, so the limit of one percent in
// the test is 108.
int strange_colours(const Scene& found, const Scene& wanted) {
    int count = 0;
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            for (int i = 0; i < 3; ++i) count += !is_familiar(found.colour[y][x][i], wanted, x, y, i);
    return count;
}

// Colours that run smoothly over the page at 256,0: 15 bits a texel.
void draw_smooth_texture() {
    std::vector<u32> words{0xA0000000, 256, 256 << 16 | 256};
    // One step of u or v changes a channel by at most 1, so a texel taken from right beside still
    // looks familiar. Red ends at 1 + 255 / 9 = 29 and stays within its five bits.
    const auto texel = [](u32 u, u32 v) { return u32(1 + u / 9) | (v / 8) << 5 | (31 - v / 8) << 10; };
    for (u32 v = 0; v < 256; ++v)
        for (u32 u = 0; u < 256; u += 2) words.push_back(texel(u, v) | texel(u + 1, v) << 16);
    D3DRendererTest::run(words);
}

std::vector<u32> random_slanted(u32 command, std::mt19937& random) {
    const auto any = [&](u32 below) { return u32(random()) % below; };
    // The bits of the command decide the layout: 16 gives each later corner its own colour, 4
    // gives each corner a texture word. The second texture word carries the page 0x0104, texels of
    // 15 bits at 256,0, where draw_smooth_texture puts them.
    std::vector<u32> packet{command << 24 | 0x808080};
    for (int i = 0; i < (command < 0x40 ? 3 : 2); ++i) {
        if (i > 0 && (command & 16)) packet.push_back(any(0x1000000));
        packet.push_back(any(kHeight) << 16 | any(kWidth));
        if (command & 4) packet.push_back((i == 1 ? 0x0104u << 16 : 0) | any(0x10000));
    }
    return packet;
}

TEST_F(D3DRendererTest, LargerPicturesMatchWhenScaledDown) {
    std::mt19937 random(1);
    for (const int scale : {2, 4, 8}) {
        start(scale);
        for (const u32 command : {0x24, 0x34, 0x30, 0x40, 0x50}) {
            gpu_reset();
            draw_smooth_texture();
            const Picture before = vram();
            std::vector<u32> packets;
            for (int i = 0; i < 6; ++i)
                for (const u32 word : random_slanted(command, random)) packets.push_back(word);
            run(packets);
            const Scene found = scaled_down(scale), wanted = scene_of(run_in_software(before, packets), 0, 1);
            EXPECT_LT(strange_colours(found, wanted), kWidth * kHeight * 3 / 100)
                << scale << " " << std::hex << command;
            // The console's slanted lines are thinner.
            const f32 brighter = found.mean() / wanted.mean();
            EXPECT_GT(brighter, 0.98f) << scale << " " << std::hex << command;
            // Lines may be brighter by up to the square root of two: at 45 degrees, a line of even
            // width covers about 1.41 times as much as one pixel a column.
            EXPECT_LT(brighter, command < 0x40 ? 1.02f : 1.42f) << scale << " " << std::hex << command;
        }
    }
}

// --- Settings that make the picture better ---------------------------------------------------------------

constexpr u16 kRed = 0x001F, kGreen = 0x03E0, kBlue = 0x7C00, kWhite = 0x7FFF;

// A texture of four plain squares of 16 x 16 texels, drawn as a sprite at 0,0 and as a quad at 64,0.
void draw_squares() {
    // The texels have 4 bits, eight to a word, so four words make a row of 32. The upper squares
    // hold the numbers 1 and 2, the lower ones 3 and 4.
    std::vector<u32> texels{0xA0000000, 256 << 16, 32 << 16 | 8};
    for (u32 row = 0; row < 32; ++row)
        for (u32 word = 0; word < 4; ++word)
            texels.push_back((row < 16 ? 1 : 3) * 0x11111111 + (word < 2 ? 0 : 0x11111111));
    D3DRendererTest::run(texels);
    // The palette lies at 0,500. Entry 0 stays 0, and entries 1 to 4 are red, green, blue and
    // white.
    D3DRendererTest::run(
        {0xA0000000, 500 << 16, 1 << 16 | 16, kRed << 16, u32(kBlue) << 16 | kGreen, kWhite, 0, 0, 0, 0, 0});
    // The palette's row starts at bit 22 of the texture word, and page 16 means 4-bit texels at
    // 0,256. A sprite carries no page, so command 0xE1 must set it first; the quad brings it along
    // in its second texture word.
    constexpr u32 kClut = 500 << 22, kPage = 16 << 16;
    D3DRendererTest::run({0xE1000010});
    D3DRendererTest::run({0x65808080, 0, kClut, 32 << 16 | 32});
    D3DRendererTest::run({0x2D808080, 64, kClut, 96, kPage | 32, 32 << 16 | 64, 32 << 8, 32 << 16 | 96, 32 << 8 | 32});
}

TEST_F(D3DRendererTest, EverySettingKeepsColoursInPlace) {
    const struct {
        const char* name;
        Settings::AntiAliasing anti_aliasing;
        Settings::TextureFiltering filtering;
        bool true_color;
        int cache;
    } cases[] = {{"nothing", Settings::aa_off, Settings::nearest, false, 0},
                 {"true colour", Settings::aa_off, Settings::nearest, true, 0},
                 {"MSAA", Settings::msaa4x, Settings::nearest, true, 0},
                 {"SSAA", Settings::ssaa4x, Settings::nearest, true, 0},
                 {"bilinear", Settings::aa_off, Settings::bilinear, true, 0},
                 {"xBR", Settings::aa_off, Settings::xbr, true, 0},
                 {"xBR cells", Settings::ssaa4x, Settings::xbr, true, 4}};
    // The renderer is made once, so each case changes the settings of one that is already running.
    start(2);
    for (const auto& [name, anti_aliasing, filtering, true_color, cache] : cases) {
        settings.anti_aliasing = anti_aliasing;
        settings.texture_filtering = filtering;
        settings.true_color = true_color;
        settings.xbr_cache_mb = cache;
        gpu_reset();
        draw_squares();
        const Picture found = read_back();
        for (const std::size_t x : {0, 64})
            for (const std::size_t inside : {3, 12}) {
                // Pixels 3 and 12 lie well inside a square of 16, away from the edges where a
                // filter may mix two colours.
                EXPECT_EQ(found[x + inside + inside * 1024], kRed) << name;
                EXPECT_EQ(found[x + 16 + inside + inside * 1024], kGreen) << name;
                EXPECT_EQ(found[x + inside + (16 + inside) * 1024], kBlue) << name;
                EXPECT_EQ(found[x + 16 + inside + (16 + inside) * 1024], kWhite) << name;
            }
        // Column 33 and row 33 lie just outside the 32 x 32 pixels of the sprite and must stay
        // black.
        EXPECT_EQ(found[33], 0) << name;
        EXPECT_EQ(found[33 * 1024 + 5], 0) << name;
    }
}

// White texels between red ones: as the end of a sprite that is as wide as the page, and as quads, one of them
// mirrored, whose coordinates end one behind their texture.
TEST_F(D3DRendererTest, TexturesShowNothingOfTheirNeighbours) {
    constexpr u32 kPage = 0x0104, kTop = 20 << 16, kBottom = 36 << 16;
    for (const int scale : {2, 4})
        for (const Settings::TextureFiltering filtering : {Settings::nearest, Settings::bilinear}) {
            start(scale);
            settings.texture_filtering = filtering;
            std::vector<u32> texels{0xA0000000, 256, 17 << 16 | 256};
            for (u32 v = 0; v < 17; ++v)
                for (u32 u = 0; u < 256; u += 2)
                    texels.push_back(v < 16 && (u / 16 == 1 || u >= 128) ? kWhite << 16 | kWhite : kRed << 16 | kRed);
            run(texels);
            run({0xE1000000 | kPage});
            // The sprite reaches from -196 to 60, so column 0 shows u = 196 and column 59 shows u
            // = 255. One texel further u wraps to 0, which is red.
            run({0x65808080, u32(-196) & 0x7FF, 0, 16 << 16 | 256});
            run({0x2D808080, kTop, 16, kTop | 16, kPage << 16 | 32, kBottom, 16 << 8 | 16, kBottom | 16, 16 << 8 | 32});
            // The mirrored quad runs from u = 32, a red texel, down to 16. Row 16 of the texture
            // is red as well, so both quads also touch red at their lower edge.
            run({0x2D808080, kTop | 20, 32, kTop | 36, kPage << 16 | 16, kBottom | 20, 16 << 8 | 32, kBottom | 36,
                 16 << 8 | 16});
            // What is still waiting must be drawn with the filter under test before the setting
            // changes. The copy in scaled_down then uses nearest, which mixes nothing of its own
            // into the result.
            gpu_renderer->flush();
            settings.texture_filtering = Settings::nearest;
            const Scene found = scaled_down(scale);
            const auto expect_white = [&](int left, int top, int right, int bottom) {
                // Green is 31 in white and 0 in red. At scale 4 a single red pixel among the 16
                // already pulls the mean down to about 29.
                f32 darkest = 31;
                for (int y = top; y < bottom; ++y)
                    for (int x = left; x < right; ++x) darkest = std::min(darkest, found.colour[y][x][1]);
                EXPECT_EQ(darkest, 31) << left << " at scale " << scale << ", filter " << filtering;
            };
            expect_white(0, 0, 60, 16);
            expect_white(0, 20, 16, 36);
            expect_white(20, 20, 36, 36);
        }
}

// Dithered colours that are enlarged melt together instead of becoming a pattern of squares.
TEST_F(D3DRendererTest, XbrSoftensWhatIsNoEdge) {
    start(1);
    settings.texture_filtering = Settings::xbr;
    settings.xbr_cache_mb = 0;
    // 0x0421 is one step in each channel, so the greys are 10 and 12, and 11 is exactly between
    // them.
    constexpr u32 kDark = 10 * 0x0421, kLight = 12 * 0x0421, kClut = 500 << 22, kPage = 16 << 16;
    run({0xA0000000, 500 << 16, 1 << 16 | 2, kLight << 16 | kDark});
    // The lowest four bits come first: the upper row is 0, 1, 0, 1 and the lower row 1, 0, 1, 0, a
    // checkerboard.
    run({0xA0000000, 256 << 16, 2 << 16 | 2, 0x10101010, 0x01010101});
    run({0x2D000000, 0, kClut, 64, kPage | 4, 32 << 16, 2 << 8, 32 << 16 | 64, 2 << 8 | 4});  // 16 pixels a texel
    const Picture found = read_back();
    EXPECT_EQ(found[0], kDark);
    // Pixel 8 is halfway from the dark texel at 0 to the light one at 16. At 8,8 four texels meet:
    // (10 + 12 + 12 + 10) / 4 = 11.
    EXPECT_EQ(found[8], 11 * 0x0421);
    EXPECT_EQ(found[16], kLight);
    EXPECT_EQ(found[8 * 1024 + 8], 11 * 0x0421);
}

// What is drawn for a picture in between never reaches VRAM.
TEST_F(D3DRendererTest, PicturesInBetweenLeaveVramAlone) {
    for (const Settings::AntiAliasing anti_aliasing : {Settings::aa_off, Settings::msaa4x}) {
        start(1, anti_aliasing);
        draw_squares();
        const Picture before = read_back();
        const GpuDisplayMode mode{0, 0, 320, 240, false, true, false};
        ASSERT_TRUE(gpu_renderer->begin_interp_frame(mode));
        // White goes over the place of the squares, so the comparison would show it if the fill
        // reached VRAM.
        gpu_renderer->fill(0, 0, 320, 240, 0xFFFFFF);
        gpu_renderer->present_interp_frame(mode, false);
        // An ordinary draw follows the picture in between, at a place outside the filled area. Its
        // one pixel is taken out of the comparison below.
        gpu_renderer->draw(
            {.kind = Primitive::rectangle, .count = 1, .vertex = {{.x = 500, .y = 400}}, .width = 1, .height = 1});
        Picture after = read_back();
        after[400 * 1024 + 500] = before[400 * 1024 + 500];
        EXPECT_EQ(after == before, true);
    }
}

// A square letter of 8 texels with a rim of 2.
TEST_F(D3DRendererTest, LettersHaveRimAndFace) {
    settings = {};
    settings.resolution_scale = 2;
    // This renderer is used directly and does not become gpu_renderer, so the test has to create
    // its targets and resolve them itself.
    D3DRenderer card;
    card.create_targets({2, 1});
    ASSERT_TRUE(card.create_letter_atlas(1024));
    std::vector<u32> fields(kLetterFieldsPitch * kLetterFieldsRows);
    // The letter starts at 3,3 in the field. The low byte is set in all 8 x 8 texels, the high
    // byte only in columns and rows 2 to 5. That is the face, and it leaves a rim of 2 on each
    // side.
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x)
            fields[std::size_t((y + 3) * kLetterFieldsPitch + x + 3)] =
                x > 1 && x < 6 && y > 1 && y < 6 ? 0xFFFF : 0xFF;
    // The place 100,200 is the same that atlas_place names for the vertices below; the quad finds
    // the letter only if both agree.
    card.draw_letter({100, 200, 120, 120}, fields, 2);

    const u32 colours[] = {0xFF0000FF, 0xFF00FF00};  // rim, face
    const VramRect palette{0, 500, 2, 1}, all{0, 0, kVramWidth, kVramHeight};
    card.upload(palette, colours);
    // The palette is resolved before the batch that uses it, and the drawn letter before the
    // read-back.
    card.resolve({&all, 1});
    const GpuVertex vertex{.colour = 0xFF808080,
                           .texture = 500 << 22,
                           .window = 0x10 | kVertexTextured | kVertexLetter,
                           .cell = atlas_place(100, 200)};
    GpuVertex corner[4] = {vertex, vertex, vertex, vertex};
    // Bit 0 of the index picks the right side and bit 1 the bottom. The texture coordinates equal
    // the positions, so each pixel shows one texel of the letter.
    for (int i = 0; i < 4; ++i) {
        corner[i].x = corner[i].u = i & 1 ? 8 : 0;
        corner[i].y = corner[i].v = i & 2 ? 8 : 0;
    }
    HwBatch batch{.area = all, .redrawn = true};
    gpu_hw_append_quad(batch.vertices, corner);
    card.draw(batch);
    card.resolve({&all, 1});
    ASSERT_TRUE(card.read_back(all));
    // The mask bit is cut off before comparing. In row 4, column 4 lies in the face and columns 1
    // and 7 in the rim; row 9 is below the letter.
    EXPECT_EQ(gpu_vram[4][4] & 0x7FFF, kGreen);
    EXPECT_EQ(gpu_vram[4][1] & 0x7FFF, kRed);
    EXPECT_EQ(gpu_vram[4][7] & 0x7FFF, kRed);
    EXPECT_EQ(gpu_vram[9][4], 0);
}

}  // namespace
