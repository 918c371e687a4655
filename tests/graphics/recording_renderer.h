// Keeps what the GPU front end hands to its renderer.
#pragma once
#include "graphics/renderer.h"

#include <string>
#include <vector>

// Stands in for a real renderer and draws nothing: what reaches it is written down for a test to
// look at. Lines, triangles and rectangles land in one list in the order they came, while the
// other recorded calls leave just their names in a second list, so the order between the two kinds
// is not kept.
struct RecordingRenderer final : Renderer {
    std::vector<Primitive> drawn;  // polygons as triangles
    std::vector<u32> packets;      // where the rectangles' packets lie
    std::vector<std::string> calls;

    void fill(s32, s32, s32, s32, u32) override { calls.push_back("fill"); }
    void upload(s32, s32, s32, s32, const u16*, const DrawState&) override { calls.push_back("upload"); }
    void copy(s32, s32, s32, s32, s32, s32, const DrawState&) override { calls.push_back("copy"); }
    void read_back(s32, s32, s32, s32) override { calls.push_back("read_back"); }
    void begin_frame() override { calls.push_back("begin_frame"); }
    void present(const GpuDisplayMode&) override { calls.push_back("present"); }
    void flush() override { calls.push_back("flush"); }
    bool supports_anchoring() const override { return true; }

protected:
    void draw_triangle(const PrimitiveVertex vertex[3], u32 mode, const DrawState& state) override {
        drawn.push_back({.kind = Primitive::polygon,
                         .count = 3,
                         .mode = mode,
                         .vertex = {vertex[0], vertex[1], vertex[2]},
                         .state = state});
    }
    void draw_rect(const Primitive& rect) override {
        drawn.push_back(rect);
        // Triangles and lines add no entry here, so the third address belongs to the third
        // rectangle in drawn, not to drawn[2]. The mark is global state and is read while the call
        // runs.
        packets.push_back(gpu_packet_marks.address);
    }
    void draw_line(const PrimitiveVertex& a, const PrimitiveVertex& b, u32 mode, const DrawState& state) override {
        drawn.push_back({.kind = Primitive::line, .count = 2, .mode = mode, .vertex = {a, b}, .state = state});
    }
};
