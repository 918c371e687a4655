// 2D pieces on wide screens. The 3D view is widened by drawing it narrower, and the present stretches everything again,
// so the HUD would grow too. Small records that don't belong to the 3D world are held back until the pieces that they
// form are known; then each piece is drawn narrower about a place of its own: its corner, edge or middle of the screen.
#include "graphics/gpu_state.h"
#include "graphics/gpu_trace.h"
#include "graphics/hardware/hd_text.h"
#include "graphics/hooks.h"
#include "graphics/renderer.h"
#include "graphics/world_vertices.h"
#include "host/log.h"
#include "host/widescreen.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace {

constexpr s32 kWorldMarks = 64;  // fewer projected vertices than that are no 3D world
constexpr std::size_t kMostHeld = 1024, kMostInPiece = 256;

struct Box {
    s32 x1, y1, x2, y2;  // inclusive

    s32 width() const { return x2 - x1 + 1; }
    bool touches(const Box& other, s32 margin) const {
        return x1 - margin <= other.x2 && other.x1 <= x2 + margin && y1 - margin <= other.y2 && other.y1 <= y2 + margin;
    }
    void include(const Box& other) {
        *this = {std::min(x1, other.x1), std::min(y1, other.y1), std::max(x2, other.x2), std::max(y2, other.y2)};
    }
};

struct Piece {
    std::size_t first;  // its records begin here, and reach to the next piece's
    Box box;
    bool placed;  // it stands at a projected vertex
    int vertices = 0, projected = 0;
    std::optional<Box> pictures{};  // of the HUD: without the marks that come and go at their edges

    bool stands_in_world() const { return placed || projected * 2 >= vertices; }
};

struct Held {
    Primitive record;
    GpuPacketMarks marks;  // of its own packet, not of the one that is there when it is drawn at last
};
std::vector<Held> held;
std::vector<Piece> pieces;
int quiet_frames;

Box box_of(const Primitive& record) {
    const PrimitiveVertex& first = record.vertex[0];
    if (record.kind == Primitive::rectangle)
        return {first.x, first.y, first.x + record.width - 1, first.y + record.height - 1};
    Box box{first.x, first.y, first.x, first.y};
    for (int i = 1; i < record.count; ++i) {
        const PrimitiveVertex& vertex = record.vertex[i];
        box.include({vertex.x, vertex.y, vertex.x, vertex.y});
    }
    return box;
}

bool same_area(const DrawState& a, const DrawState& b) {
    return a.area_x1 == b.area_x1 && a.area_y1 == b.area_y1 && a.area_x2 == b.area_x2 && a.area_y2 == b.area_y2;
}

// Only in views as wide as the screen or half of it, while the game shows a 3D world.
bool may_be_anchored(const DrawState& state) {
    if (!world_vertices.marking || !gpu_renderer || !gpu_renderer->supports_anchoring()) return false;
    if (world_vertices.count() < kWorldMarks || state.area_height() <= 62) return false;
    const s32 screen = gpu_display_mode().width, view = state.area_width();
    return std::abs(view - screen) <= 16 || std::abs(view * 2 - screen) <= 16;
}

bool is_upright(const Primitive& record) {
    const PrimitiveVertex* corner = record.vertex;
    return record.count == 4 && corner[0].y == corner[1].y && corner[2].y == corner[3].y &&
           corner[0].x == corner[2].x && corner[1].x == corner[3].x;
}

// How many of its vertices the game projected. Sprites are placed by hand, also where a vertex happens to lie, and what
// the additions draw is never a part of the world. Upright pictures, such as the radar's quarters, are placed by hand
// too, unless all of their corners were projected.
int projected_vertices(const Primitive& record) {
    if (record.kind == Primitive::rectangle || gpu_packet_marks.injected) return 0;
    const auto vertices = std::span(record.vertex, record.count);
    const int projected = int(std::ranges::count_if(vertices, [](const PrimitiveVertex& vertex) {
        return world_vertices.is_world(vertex.x - gpu.offset_x, vertex.y - gpu.offset_y);
    }));
    return projected < 4 && is_upright(record) ? 0 : projected;
}

void hold(const Primitive& record, const Box& box, int projected) {
    if (!held.empty() && (!same_area(held[0].record.state, record.state) || held.size() >= kMostHeld)) gpu_flush_2d();
    const s32 margin = std::max(record.state.area_width() / 40, 4);
    const bool placed = !gpu_packet_marks.injected && world_vertices.is_placed(gpu_packet_marks.address);
    const bool joins = !pieces.empty() && held.size() - pieces.back().first < kMostInPiece &&
                       pieces.back().placed == placed && pieces.back().box.touches(box, margin);
    if (!joins) pieces.push_back({held.size(), box, placed});
    Piece& piece = pieces.back();
    piece.box.include(box);
    piece.vertices += record.count;
    piece.projected += projected;
    if (record.kind == Primitive::polygon && record.mode & kTextured) {
        if (!piece.pictures) piece.pictures = box;
        piece.pictures->include(box);
    }
    held.push_back({record, gpu_packet_marks});
}

// The third of the screen that a piece's centre lies in: its near edge, the middle, its far edge.
f32 snap(f32 centre, s32 start, s32 length) {
    const f32 along = centre - f32(start);
    if (along * 3 < f32(length)) return f32(start);
    if (along * 3 > f32(length * 2)) return f32(start + length);
    return f32(start) + f32(length) / 2;
}

struct Anchor {  // of pieces that are drawn narrower
    f32 x, y;
    friend bool operator==(const Anchor&, const Anchor&) = default;
};

Anchor centre_of(const Box& box) { return {f32(box.x1 + box.x2 + 1) / 2, f32(box.y1 + box.y2 + 1) / 2}; }
Anchor edge_of(const Box& box, const DrawState& view) {
    const Anchor centre = centre_of(box);
    return {snap(centre.x, view.area_x1, view.area_width()), snap(centre.y, view.area_y1, view.area_height())};
}

// Drawn smaller about the result, what lies from `first` to `end` keeps a margin to the edge that it belongs to.
f32 keep_margin(f32 edge, s32 start, s32 length, s32 first, s32 end, f32 scale, f32 margin) {
    if (scale > 0.999f) return edge;
    if (edge == f32(start)) return (edge + margin - f32(first) * scale) / (1 - scale);
    if (edge == f32(start + length)) return (edge - margin - f32(end) * scale) / (1 - scale);
    return edge;
}

// Beside the modern HUD, the largest picture at an edge keeps its margin too, and what belongs there moves along.
Anchor beside_modern_hud(const Anchor& edge, const DrawState& view, f32 scale_x, f32 scale_y) {
    const std::optional<HudMargin> margin = hud_margin();
    const Box* largest = nullptr;
    for (const Piece& piece : pieces) {
        if (!margin || !piece.pictures || piece.stands_in_world() || edge_of(piece.box, view) != edge) continue;
        if (!largest || piece.pictures->width() > largest->width()) largest = &*piece.pictures;
    }
    if (!largest) return edge;
    return {keep_margin(edge.x, view.area_x1, view.area_width(), largest->x1, largest->x2 + 1, scale_x,
                        margin->x * f32(view.area_width())),
            keep_margin(edge.y, view.area_y1, view.area_height(), largest->y1, largest->y2 + 1, scale_y,
                        margin->y * f32(view.area_height()))};
}

void submit(const Held& waiting) {
    const GpuPacketMarks current = std::exchange(gpu_packet_marks, waiting.marks);
    gpu_submit_primitive(waiting.record);
    gpu_packet_marks = current;
}

std::optional<Box> disc_box(std::span<const Held> records) {
    std::optional<Box> box;
    for (const Held& waiting : records) {
        if (waiting.marks.hud_class != kHudDisc) continue;
        if (!box) box = box_of(waiting.record);
        box->include(box_of(waiting.record));
    }
    return box;
}

// In the colour of one of the parts that it stands for.
void draw_disc(Held part, const Box& box) {
    constexpr int kTriangles = 96;
    const f32 x = f32(box.x1 + box.x2) / 2, y = f32(box.y1 + box.y2) / 2;
    const f32 radius_x = f32(box.x2 - box.x1) / 2 - 0.5f, radius_y = f32(box.y2 - box.y1) / 2 - 0.25f;
    Primitive& triangle = part.record;
    triangle.count = 3;
    triangle.mode &= kSemiTransparent;
    triangle.state.dither = false;
    const auto place_on_rim = [&](PrimitiveVertex& vertex, int number) {
        const f32 angle = f32(number % kTriangles) * 2 * std::numbers::pi_v<f32> / kTriangles;
        vertex.place(x + radius_x * std::cos(angle), y + radius_y * std::sin(angle));
    };
    triangle.vertex[0].place(x, y);
    for (int i = 0; i < kTriangles; ++i) {
        place_on_rim(triangle.vertex[1], i);
        place_on_rim(triangle.vertex[2], i + 1);
        submit(part);
    }
}

// What spans most of the view stays as wide. Lines of letters that are wider than the game's do not.
bool keeps_width(const Box& box, const Primitive& first) {
    const LanguageGlyph* letter = lang_glyph_entry(first.state.glyph);
    return box.width() * 5 >= first.state.area_width() * 3 && !(letter && letter->redrawn_width);
}

void draw_piece(const Piece& piece, std::span<Held> records, bool force_world) {
    const DrawState& view = held[0].record.state;
    const Box& box = piece.box;
    const bool world = force_world || piece.stands_in_world(), wide = keeps_width(box, records[0].record);
    const f32 narrowing = widescreen.narrows() ? f32(widescreen.factor) / 65536 : 1;
    const f32 hud = world ? 1 : f32(std::clamp(settings.hud_scale, 50, 100)) / 100;
    const Anchor anchor = world ? centre_of(box) : beside_modern_hud(edge_of(box, view), view, narrowing * hud, hud);
    const char* kind = wide ? "wide" : world ? "world" : "hud";
    if (gpu_trace_active())
        log_printf("  w2 %s %zu: %d,%d-%d,%d anchor %.0f,%.0f\n", kind, records.size(), box.x1, box.y1, box.x2, box.y2,
                   anchor.x, anchor.y);
    std::optional<Box> disc = disc_box(records);
    for (Held& waiting : records) {
        if (!wide) {
            DrawState& state = waiting.record.state;
            state.scale_x = narrowing * hud;
            state.anchor_x = anchor.x;
            state.scale_y = hud;
            state.anchor_y = world ? 0 : anchor.y;
        }
        if (waiting.marks.hud_class != kHudDisc) submit(waiting);
        else if (const auto box = std::exchange(disc, std::nullopt)) draw_disc(waiting, *box);
    }
}

}  // namespace

void gpu_add_primitive(const Primitive& record) {
    gpu_flush_letters();
    if (may_be_anchored(record.state)) {
        const int projected = projected_vertices(record);
        if (projected >= 2) {
            gpu_flush_2d(!held.empty() && same_area(held[0].record.state, record.state));
            return gpu_submit_primitive(record);
        }
        const Box box = box_of(record);
        if (box.width() * 5 < record.state.area_width() * 3) return hold(record, box, projected);
    }
    gpu_flush_2d();
    gpu_submit_primitive(record);
}

void gpu_flush_2d(bool force_world) {
    gpu_flush_letters();
    if (held.empty()) return;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const std::size_t first = pieces[i].first, end = i + 1 < pieces.size() ? pieces[i + 1].first : held.size();
        draw_piece(pieces[i], std::span(held).subspan(first, end - first), force_world);
    }
    held.clear();
    pieces.clear();
}

void gpu_anchoring_reset() {
    held.clear();
    pieces.clear();
    world_vertices.clear();
    quiet_frames = 0;
    widescreen.flat_frame = false;
}

void gpu_anchoring_flip() {
    const bool on = settings.widescreen_2d && (widescreen.narrows() || settings.hud_scale < 100 || hud_is_modern());
    if (on == world_vertices.marking) return;
    world_vertices.marking = on;
    gpu_anchoring_reset();
}

void gpu_anchoring_new_frame() {
    if (!world_vertices.marking) return;
    quiet_frames = world_vertices.count() < kWorldMarks ? quiet_frames + 1 : 0;
    widescreen.flat_frame = quiet_frames > 1;
    world_vertices.turn_page();
}
