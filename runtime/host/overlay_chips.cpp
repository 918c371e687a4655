#include "host/overlay_chips.h"

#include "host/hooks.h"
#include "host/platform.h"
#include "host/settings.h"

#include <algorithm>
#include <cstdio>
#include <string_view>
#include <utility>

namespace {

constexpr u32 kWhite = 0xFFFFFFFF, kOrange = 0xFF2896FF, kGrey = 0xFFBEBEBE, kBackground = 0xE6000000;
constexpr u32 kGlyphWidth = 5, kGlyphHeight = 7, kAdvance = 6, kLineHeight = 10;

// Ten glyphs a strip, in the alphabet's order.
constexpr std::string_view kAlphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-.:,'()!/?";
// clang-format off
constexpr const char* kGlyphs[5][kGlyphHeight] = {
    {" ###    #    ###   ###     #  #####   ##  #####  ###   ### ",
     "#   #  ##   #   # #   #   ##  #      #        # #   # #   #",
     "#  ##   #       #     #  # #  ####  #        #  #   # #   #",
     "# # #   #     ##    ##  #  #      # ####    #    ###   ####",
     "##  #   #    #        # #####     # #   #   #   #   #     #",
     "#   #   #   #     #   #    #  #   # #   #   #   #   #    # ",
     " ###   ###  #####  ###     #   ###   ###    #    ###   ##  "},
    {" ###  ####   ###  ####  ##### #####  ###  #   #  ###    ###",
     "#   # #   # #   # #   # #     #     #   # #   #   #      # ",
     "#   # #   # #     #   # #     #     #     #   #   #      # ",
     "##### ####  #     #   # ####  ####  # ### #####   #      # ",
     "#   # #   # #     #   # #     #     #   # #   #   #      # ",
     "#   # #   # #   # #   # #     #     #   # #   #   #   #  # ",
     "#   # ####   ###  ####  ##### #      ###  #   #  ###   ##  "},
    {"#   # #     #   # #   #  ###  ####   ###  ####   #### #####",
     "#  #  #     ## ## ##  # #   # #   # #   # #   # #       #  ",
     "# #   #     # # # ##  # #   # #   # #   # #   # #       #  ",
     "##    #     # # # # # # #   # ####  #   # ####   ###    #  ",
     "# #   #     #   # #  ## #   # #     # # # # #       #   #  ",
     "#  #  #     #   # #  ## #   # #     #  #  #  #      #   #  ",
     "#   # ##### #   # #   #  ###  #      ## # #   # ####    #  "},
    {"#   # #   # #   # #   # #   # #####                        ",
     "#   # #   # #   # #   # #   #     #              ##        ",
     "#   # #   # #   #  # #  #   #    #               ##        ",
     "#   # #   # # # #   #    # #    #    ###                   ",
     "#   # #   # # # #  # #    #    #                 ##    ##  ",
     "#   #  # #  ## ## #   #   #   #            ##    ##    ##  ",
     " ###    #   #   # #   #   #   #####        ##          #   "},
    {"  #      #   #      #       #  ### ",
     "  #     #     #     #       # #   #",
     " #     #       #    #      #      #",
     "       #       #    #     #      # ",
     "       #       #    #    #      #  ",
     "        #     #         #          ",
     "         #   #      #   #       #  "}};
// clang-format on

bool glyph_pixel(char letter, u32 x, u32 y) {
    if (letter >= 'a' && letter <= 'z') letter = char(letter - 'a' + 'A');
    const std::size_t glyph = kAlphabet.find(letter);
    return glyph != kAlphabet.npos && kGlyphs[glyph / 10][y][glyph % 10 * kAdvance + x] == '#';
}

void draw_line(OverlayPanel& panel, const OverlayLine& line, u32 top) {
    const u32 scale = panel.scale, width = u32(line.text.size()) * kAdvance;
    for (u32 y = 0; y < kGlyphHeight * scale; ++y)
        for (u32 x = 0; x < width * scale; ++x) {
            const u32 column = x / scale % kAdvance;
            if (column < kGlyphWidth && glyph_pixel(line.text[x / scale / kAdvance], column, y / scale))
                panel.pixels[(top + y) * panel.piece.width + 4 * scale + x] = line.colour;
        }
}

void draw_background(OverlayPanel& panel) {
    const u32 width = panel.piece.width, height = panel.piece.height, scale = panel.scale;
    panel.pixels.assign(std::size_t(width) * height, kGrey);
    for (u32 y = scale; y < height - scale; ++y)
        std::fill_n(&panel.pixels[y * width + scale], width - 2 * scale, kBackground);
}

template <typename... Values>
std::string format(const char* text, Values... values) {
    char out[96];
    std::snprintf(out, sizeof out, text, values...);
    return out;
}

// --- The frame rate -------------------------------------------------------------------------------------

FrameRate frame_rate;
int gpu_us = -1, memory_mb = -1, video_memory_mb = -1;

std::string fps_text() {
    std::string text = settings.renderer == Settings::software ? "SOFTWARE" : platform_renderer_label();
    if (frame_rate.per_second < 0) return text + " --FPS";
    text += format(" %dFPS %d.%02dMS", std::min(frame_rate.per_second, 9999),
                   int(std::min<s64>(frame_rate.frame_time / 100, 9999)), int(frame_rate.frame_time % 100));
    if (gpu_us >= 0) text += format(" GPU %d.%02dMS", std::min(gpu_us / 1000, 9999), gpu_us % 1000 / 10);
    if (memory_mb >= 0) text += format(" RAM %dMB", std::min(memory_mb, 999999));
    if (video_memory_mb >= 0) text += format(" VRAM %dMB", std::min(video_memory_mb, 999999));
    return text.substr(0, 95);
}

}  // namespace

void OverlayPanel::draw(std::vector<OverlayLine> new_lines, u32 client_height) {
    const u32 new_scale = std::max((client_height + 540) / 1080, 1u);
    if (new_lines == lines && new_scale == scale) return;
    lines = std::move(new_lines);
    scale = new_scale;
    std::size_t longest = 0;
    for (const OverlayLine& line : lines) longest = std::max(longest, line.text.size());
    piece.width = scale * (u32(longest) * kAdvance - 1 + 8);
    piece.height = scale * (u32(lines.size()) * kLineHeight + 3);
    draw_background(*this);
    for (u32 i = 0; i < lines.size(); ++i) draw_line(*this, lines[i], (kLineHeight * i + 3) * scale);
    piece.pixels = pixels.data();
    ++piece.generation;
}

bool FrameRate::sample(s64 now, s64 frequency) {
    if (frames < 0) window_began = now;
    ++frames;
    const s64 elapsed = now - window_began;
    if (elapsed <= 0 || elapsed < frequency / 2) return false;
    per_second = int((frames * frequency + elapsed / 2) / elapsed);
    frame_time = (elapsed * 100'000 + frames * frequency / 2) / (frames * frequency);
    frames = 0;
    window_began = now;
    return true;
}

void overlay_fps_sample() {
    if (!frame_rate.sample(platform_qpc_now(), platform_qpc_frequency()) || !settings.show_fps) return;
    gpu_us = platform_gpu_time_average();
    memory_mb = platform_memory_mb();
    video_memory_mb = platform_vram_mb();
}

const OverlayPiece* overlay_fps_chip(u32 client_height) {
    static OverlayPanel panel;
    if (!settings.show_fps || client_height == 0) return nullptr;
    panel.draw({{fps_text(), kWhite}}, client_height);
    panel.piece.x = panel.piece.y = s32(4 * panel.scale);
    return &panel.piece;
}

std::vector<OverlayLine> overlay_ping_lines(const NetPings& pings) {
    constexpr const char* kRoutes[] = {"", " H", " S"};  // direct, through the host, through the server
    std::vector<OverlayLine> lines;
    for (int i = 0; i < std::min(pings.players, 6); ++i) {
        if (i == pings.self || !pings.shown[i]) continue;
        const std::string ms = pings.ping_ms[i] < 0 ? " --" : format("%3d", std::min(pings.ping_ms[i], 999));
        const char* route = pings.route[i] < std::size(kRoutes) ? kRoutes[pings.route[i]] : "";
        lines.push_back(
            {format("P%d PING %sMS%s", i + 1, ms.c_str(), route), pings.second_colour[i] ? kOrange : kWhite});
    }
    return lines;
}

const OverlayPiece* overlay_ping_chip(u32 client_width, u32 client_height) {
    static OverlayPanel panel;
    if (!settings.show_ping || client_width == 0 || client_height == 0) return nullptr;
    if (!net_is_online() || menu_flow_in_setup() || hud_player_list_shown()) return nullptr;
    NetPings pings;
    net_get_ping_info(pings);
    std::vector<OverlayLine> lines = overlay_ping_lines(pings);
    if (lines.empty()) return nullptr;
    panel.draw(std::move(lines), client_height);
    panel.piece.x = s32(client_width) - s32(panel.piece.width + 4 * panel.scale);
    panel.piece.y = s32(4 * panel.scale);
    return &panel.piece;
}
