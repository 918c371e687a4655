#include "graphics/gpu_trace.h"

#include "graphics/vram.h"
#include "host/environment.h"
#include "host/files.h"
#include "host/log.h"
#include "host/pictures.h"

#include <algorithm>
#include <cinttypes>
#include <cstdlib>
#include <set>
#include <span>
#include <vector>

namespace {

struct FrameRange {
    u64 first, last;
};

// "100,200:2": four frames from 100 on, two from 200 on.
std::vector<FrameRange> read_ranges() {
    std::vector<FrameRange> ranges;
    const std::string text = environment("VG_GPU_TRACE").value_or("");
    for (std::size_t at = 0; at < text.size();) {
        char* end;
        const u64 first = std::strtoull(text.c_str() + at, &end, 10);
        const u64 count = *end == ':' ? std::strtoull(end + 1, nullptr, 10) : 4;
        if (count > 0) ranges.push_back({first, first + count - 1});
        at = std::min(text.find(',', at), text.size() - 1) + 1;
    }
    return ranges;
}

bool active;

struct ScreenBox {
    s32 x, y, width, height;
};
ScreenBox screen_box(const Primitive& record) {
    if (record.kind == Primitive::rectangle)
        return {record.vertex[0].x, record.vertex[0].y, record.width, record.height};
    const auto corners = std::span(record.vertex, record.count);
    const auto [left, right] = std::ranges::minmax(corners, {}, &PrimitiveVertex::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &PrimitiveVertex::y);
    return {left.x, top.y, right.x - left.x, bottom.y - top.y};
}

u32 rgba(u16 texel) {
    if (texel == 0) return 0;
    return (texel & 0x1Fu) << 3 | (texel & 0x3E0u) << 6 | (texel & 0x7C00u) << 9 | 0xFF000000;
}

// Each block once a run.
void dump_texels(u64 hash, const DrawState& state, const TexelBox& box) {
    static std::set<u64> dumped;
    if (!dumped.insert(hash).second) return;
    const TexturePage page(state);
    std::vector<u32> pixels;
    for (u32 row = 0; row < box.height; ++row)
        for (u32 column = 0; column < box.width; ++column)
            pixels.push_back(rgba(page.texel((box.u + column) & 255, (box.v + row) & 255)));

    char name[64];
    std::snprintf(name, sizeof name, "tex_%016" PRIX64 "_%ux%u.png", hash, box.width, box.height);
    const std::optional<std::string> folder = environment("VG_SHOT_DIR");
    platform_write_png((folder ? *folder + "/" : program_folder()) + name, pixels.data(), box.width, box.height,
                       box.width * 4);
}

}  // namespace

void gpu_trace_frame(u64 vblank) {
    static const std::vector<FrameRange> ranges = read_ranges();
    active = std::ranges::any_of(ranges, [&](FrameRange r) { return vblank >= r.first && vblank <= r.last; });
    if (active) log_printf("gpu trace: frame %" PRIu64 "\n", vblank);
}

bool gpu_trace_active() { return active; }

void gpu_trace_record(const Primitive& record) {
    if (!active) return;
    const char* name = record.kind == Primitive::rectangle ? "rect" : record.count == 4 ? "quad" : "tri";
    const ScreenBox screen = screen_box(record);
    const DrawState& state = record.state;
    if (!(record.mode & kTextured)) {
        log_printf("  %s scr=%d,%d %dx%d fl=%X mask=%d/%d clip=%d,%d-%d,%d\n", name, screen.x, screen.y, screen.width,
                   screen.height, record.mode, state.set_mask, state.check_mask, state.area_x1, state.area_y1,
                   state.area_x2, state.area_y2);
        return;
    }
    const TexelBox texels = texel_box(record);
    const bool small = texels.width <= 64 && texels.height <= 64;
    const u64 hash = small ? texel_block_hash(state, texels.u, texels.v, texels.width, texels.height) : 0;
    log_printf("  %s scr=%d,%d %dx%d tpage=%04X clut=%04X uv=%u,%u %ux%u fl=%X hash=%016" PRIX64 "\n", name, screen.x,
               screen.y, screen.width, screen.height, state.texpage, state.clut, texels.u, texels.v, texels.width,
               texels.height, record.mode, hash);
    if (small) dump_texels(hash, state, texels);
}

u64 texel_block_hash(const DrawState& state, u32 u, u32 v, u32 width, u32 height) {
    constexpr u64 kPrime = 0x100000001B3;
    u64 hash = (height ^ ((width ^ 0x14650FB0739D0383) * kPrime)) * kPrime;
    const TexturePage page(state);
    for (u32 row = 0; row < height; ++row)
        for (u32 column = 0; column < width; ++column)
            hash = (hash ^ (page.texel((u + column) & 255, (v + row) & 255) & 0x7FFF)) * kPrime;
    return hash;
}
