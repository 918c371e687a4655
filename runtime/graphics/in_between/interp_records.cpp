#include "graphics/in_between/interp_records.h"

#include <ranges>

namespace {

constexpr std::size_t kMostRecords = 60000;

struct Hash {  // FNV-1a
    u64 value = 0xCBF29CE484222325;

    void add(u64 word) {
        for (int i = 0; i < 8; ++i, word >>= 8) value = (value ^ u8(word)) * 0x100000001B3;
    }
    void add(s32 a, s32 b, s32 c, s32 d) { add(u16(a) | u64(u16(b)) << 16 | u64(u16(c)) << 32 | u64(u16(d)) << 48); }
    void add_area(const DrawState& state, const GpuDisplayMode& display) {
        add(state.area_x1 - display.x, state.area_y1 - display.y, state.area_x2 - display.x, state.area_y2 - display.y);
    }
};

u64 match_key(const InterpPrimitive& record, const GpuDisplayMode& display) {
    const Primitive& drawn = record.drawn;
    const DrawState& state = drawn.state;
    Hash hash;
    hash.add(drawn.kind, drawn.count, drawn.mode & 15, drawn.flip_x | drawn.flip_y << 1);
    if (drawn.mode & kTextured) {
        hash.add(state.texpage, state.clut, state.window_mask_x | state.window_mask_y << 8,
                 state.window_offset_x | state.window_offset_y << 8);
        for (const PrimitiveVertex& corner : record.corners()) hash.add(corner.u, corner.v, 0, 0);
    } else if (drawn.mode & kSemiTransparent) {
        hash.add(state.blend());
    }
    if (drawn.kind == Primitive::rectangle) {
        hash.add(drawn.width, drawn.height, 0, 0);
        const PrimitiveVertex& colour = drawn.vertex[0];
        if (!(drawn.mode & kTextured)) hash.add(colour.r, colour.g, colour.b, 0);
    }
    hash.add_area(state, display);
    hash.add(u8(state.icon));
    return hash.value;
}

void place(InterpPrimitive& record, Offset display) {
    const Primitive& drawn = record.drawn;
    const auto [left, right] = std::ranges::minmax(record.corners() | std::views::transform(&PrimitiveVertex::x));
    const auto [top, bottom] = std::ranges::minmax(record.corners() | std::views::transform(&PrimitiveVertex::y));
    record.size = {f32(right - left + drawn.width), f32(bottom - top + drawn.height)};
    record.centre = Offset{f32(left), f32(top)} + record.size * 0.5f - display;
}

bool is_visible(const DrawState& state, const GpuDisplayMode& display) {
    return state.area_x2 >= display.x && state.area_x1 < display.x + display.width && state.area_y2 >= display.y &&
           state.area_y1 < display.y + display.height;
}

}  // namespace

InterpPrimitive* interp_new_primitive(InterpFrame& frame) {
    if (frame.records.size() >= kMostRecords) return nullptr;
    InterpPrimitive& record = frame.records.emplace_back();
    record.build_key = (frame.records.size() - 1) | u64(gpu_packet_marks.address) << 24;
    record.overlay = gpu_packet_marks.injected;
    return &record;
}

void interp_finish_frame(InterpFrame& frame) {
    frame.checks_masks = false;
    for (InterpPrimitive& record : frame.records) {
        place(record, frame.corner());
        record.visible = is_visible(record.drawn.state, frame.display);
        if (!record.visible || record.fill) continue;
        record.match_key = match_key(record, frame.display);
        frame.checks_masks |= record.drawn.state.check_mask;
    }
}

u64 interp_retex_key(const InterpPrimitive& record, const InterpFrame& frame) {
    Hash hash;
    hash.add(record.drawn.count, record.drawn.mode & 15, record.drawn.state.texpage, 0);
    hash.add_area(record.drawn.state, frame.display);
    return hash.value;
}
