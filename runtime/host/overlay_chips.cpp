#include "host/overlay_chips.h"

#include "host/hooks.h"
#include "host/overlay_canvas.h"
#include "host/platform.h"
#include "host/settings.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr u32 kWhite = premultiplied(0xFFFFFF), kOrange = premultiplied(0xFF9628);

class Panel {
    struct Shown {
        std::vector<OverlayLine> lines;
        s32 scale;
        bool operator==(const Shown&) const = default;
    };
    KeptOverlay<Shown> kept_;

public:
    OverlayPiece* show(const std::vector<OverlayLine>& lines, u32 client_height) {
        constexpr u32 kLineHeight = 10;
        const s32 scale = s32(std::max((client_height + 540) / 1080, 1u));
        OverlayPiece* piece = kept_.show({lines, scale}, [&](OverlayCanvas& canvas) {
            u32 longest = 0;
            for (const OverlayLine& line : lines) longest = std::max(longest, chip_letters.width(line.text));
            const s32 width = scale * s32(longest + 8), height = scale * s32(lines.size() * kLineHeight + 3);
            canvas.begin(u32(width), u32(height));
            canvas.box(0, 0, width, height, 0, premultiplied(0, 0xE6));
            canvas.frame(0, 0, width, height, 0, scale, premultiplied(0xBEBEBE));
            s32 y = 3 * scale;
            for (const OverlayLine& line : lines) {
                canvas.write(chip_letters, line.text, 4 * scale, y, u32(scale), line.colour);
                y += s32(kLineHeight) * scale;
            }
        });
        piece->x = piece->y = 4 * scale;
        return piece;
    }
};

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
    static Panel panel;
    if (!settings.show_fps || client_height == 0) return nullptr;
    return panel.show({{fps_text(), kWhite}}, client_height);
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
    static Panel panel;
    if (!settings.show_ping || client_width == 0 || client_height == 0) return nullptr;
    if (!net_is_online() || menu_flow_in_setup() || hud_player_list_shown()) return nullptr;
    NetPings pings;
    net_get_ping_info(pings);
    const std::vector<OverlayLine> lines = overlay_ping_lines(pings);
    if (lines.empty()) return nullptr;
    OverlayPiece* piece = panel.show(lines, client_height);
    piece->x = s32(client_width) - s32(piece->width) - piece->x;
    return piece;
}
