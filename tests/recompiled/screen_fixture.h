// The game's screen, and a made-up font: what a test has written there can be read again from its pixels.
#pragma once
#include "graphics/renderer.h"
#include "host/overlay_canvas.h"
#include "main/start_up_data.h"
#include "sdk/callbacks.h"
#include "sys/fonts.h"
#include "sys/heap.h"
#include "sys/video.h"
#include "tests/recompiled/game_fixture.h"

#include <cstdlib>
#include <algorithm>
#include <string>
#include <vector>

// Letters of 12 x 14 dots, 16 in a row.
struct TestFont {
    static constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ.,!?:-";
    static constexpr s32 kWidth = 12, kHeight = 14, kLineHeight = 16, kDots = 256, kRows = 48;

    OverlayCanvas canvas;
    TestFont() {
        canvas.begin(kDots, kRows);
        for (std::size_t i = 0; i < kLetters.size(); ++i)
            canvas.write(chip_letters, kLetters.substr(i, 1), left(i), top(i), 2, ~0u);
    }

    static s32 left(std::size_t letter) { return 8 + s32(letter % 16) * kWidth; }
    static s32 top(std::size_t letter) { return 6 + s32(letter / 16) * 20; }
    bool dot(s32 x, s32 y) const { return u32(x) < kDots && u32(y) < kRows && canvas.piece.pixels[y * kDots + x]; }

    // Its picture: 16 colours, of which one is used.
    std::vector<u8> tim(s16 x, s16 y) const {
        std::vector<u16> file = {0x10, 0, 8, 0, 44, 0, 0, 0, 16, 1};
        file.insert(file.end(), {0, 0x7FFF, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
        file.insert(file.end(), {12 + kDots / 2 * kRows, 0, u16(x), u16(y), kDots / 4, kRows});
        for (s32 row = 0; row < kRows; ++row)
            for (s32 column = 0; column < kDots; column += 4) {
                u32 word = 0;
                for (s32 i = 0; i < 4; ++i) word |= u32(dot(column + i, row)) << 4 * i;
                file.push_back(u16(word));
            }
        const u8* bytes = reinterpret_cast<const u8*>(file.data());
        return {bytes, bytes + 2 * file.size()};
    }
    static std::vector<u8> glyphs() {
        std::vector<u8> file(256 + 8 * (2 + kLetters.size()));
        const auto add = [&](char letter, std::size_t glyph, std::initializer_list<u8> record) {
            file[u8(letter)] = u8(glyph);
            std::ranges::copy(record, file.begin() + s32(256 + 8 * glyph));
        };
        add(' ', 1, {0, 0, kWidth, kHeight, kLineHeight, 0});
        for (std::size_t i = 0; i < kLetters.size(); ++i)
            add(kLetters[i], i + 2, {u8(left(i)), u8(top(i)), kWidth, kHeight, 0, 0});
        return file;
    }
};

struct ScreenFixture : GameFixture {
    static constexpr u32 kFiles = 0x80400000;  // room for what a test would load
    static constexpr Text kText{0x80500000};
    TestFont test_font;

    ScreenFixture() {
        setenv("VG_TURBO", "1", 1);  // frames wait for nobody
        gpu_renderer = gpu_create_soft_renderer();
        std::fill_n(gpu_vram[0], kVramWidth * kVramHeight, u16(0));
        program_heap->start = 0x0011BFD4;
        program_heap->size = 0x00200000;
        sdk_reset_callbacks(cpu);
        sys_heap_init();
        sys_gpu_init(cpu);
        sys_tex_reset(cpu);
        sys_display_setup(cpu, kWidth640);
        sys_frame_alloc_prims(20000);
    }
    ~ScreenFixture() override { gpu_renderer.reset(); }

    static void put(u32 address, const std::vector<u8>& bytes) { std::ranges::copy(bytes, memory.at(address)); }
    static Text write(std::string_view letters) {
        text(kText.address, letters);
        return kText;
    }
    Ptr<FontHandle> load_font() {
        put(kFiles, test_font.tim(712, 20));
        sys_tex_register(cpu, kFiles, write("letters"), 0, {}, kClutAsItIs);
        const std::vector<u8> glyphs = TestFont::glyphs();
        put(kFiles, glyphs);
        const Ptr<FontHandle> font = sys_font_handle_next();
        sys_font_make(font, {kFiles}, u32(glyphs.size()), kText);
        return font;
    }

    // What was drawn comes on the screen with the next frame.
    void show_frame() {
        sys_frame_end(cpu, kShowFrame | kDrawFrame | kClearFrame);
        sys_frame_end(cpu, kShowFrame);
        sdk_gpu_draw_sync(cpu, 0);
    }
    static u16 pixel(s32 x, s32 y) {
        const GpuDisplayMode mode = gpu_display_mode();
        return vram_at(gpu_vram, mode.x + x, mode.y + y);
    }
    char letter_at(s32 x, s32 y) const {
        const auto matches = [&](s32 left, s32 top) {
            for (s32 i = 0; i < TestFont::kWidth * TestFont::kHeight; ++i) {
                const s32 column = i % TestFont::kWidth, row = i / TestFont::kWidth;
                if ((pixel(x + column, y + row) != 0) != (left >= 0 && test_font.dot(left + column, top + row)))
                    return false;
            }
            return true;
        };
        if (matches(-1, 0)) return ' ';
        for (std::size_t i = 0; i < TestFont::kLetters.size(); ++i)
            if (matches(TestFont::left(i), TestFont::top(i))) return TestFont::kLetters[i];
        return '#';
    }
    // From there on, to the first two spaces.
    std::string read_screen(s32 x, s32 y) const {
        std::string found;
        for (; x < 640 && !found.ends_with("  "); x += TestFont::kWidth) found += letter_at(x, y);
        return found.substr(0, found.find_last_not_of(' ') + 1);
    }
};
