// What the game drew in one of its frames, kept so that it can be drawn again a little elsewhere.
#pragma once
#include "graphics/gpu.h"
#include "graphics/primitive.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

struct Offset {  // in the console's pixels
    f32 x = 0, y = 0;

    friend Offset operator+(Offset a, Offset b) { return {a.x + b.x, a.y + b.y}; }
    friend Offset operator-(Offset a, Offset b) { return {a.x - b.x, a.y - b.y}; }
    friend Offset operator*(Offset a, f32 factor) { return {a.x * factor, a.y * factor}; }
    f32 squared() const { return x * x + y * y; }
    f32 farthest() const { return std::max(std::abs(x), std::abs(y)); }
};

struct MeanOffset {
    Offset sum;
    f32 weight = 0;

    void add(Offset offset, f32 its_weight = 1) {
        sum = sum + offset * its_weight;
        weight += its_weight;
    }
    Offset mean() const { return sum * (1 / weight); }
};

// How a record got its motion.
enum class MatchPhase : u8 { none, anchor, order, nearest, inherit, rigid, retex };

struct InterpPrimitive {
    Primitive drawn;       // a fill: the rectangle, with itself as its drawing area
    bool fill = false;     // by the memory command, which asks for no drawing area
    bool overlay = false;  // drawn by the additions, not by the game
    u64 build_key = 0;     // rises in the order in which the game built its packets

    // Known when the frame is finished. Places count from the display's corner.
    u64 match_key = 0;  // the same for two records that look the same
    Offset centre, size;
    bool visible = false;

    // Known when the frame is matched with the one before.
    InterpPrimitive* partner = nullptr;  // the record there that shows the same thing
    MatchPhase phase = MatchPhase::none;
    Offset motion[4];      // of each corner, from here back to where it was
    Offset anchor_motion;  // of the place that it is drawn scaled about
    bool taken = false;    // is a partner itself

    std::span<const PrimitiveVertex> corners() const { return {drawn.vertex, drawn.count}; }
    std::span<Offset> motions() { return {motion, drawn.count}; }
    std::span<const Offset> motions() const { return {motion, drawn.count}; }
    Offset corner(std::size_t i) const {
        const PrimitiveVertex& vertex = drawn.vertex[i];
        return {f32(vertex.x) + vertex.fx, f32(vertex.y) + vertex.fy};
    }
};

struct InterpFrame {
    std::vector<InterpPrimitive> records;
    GpuDisplayMode display{
        .x = 0, .y = 0, .width = 640, .height = 240, .colour_24 = false, .enabled = true, .interlaced = false};
    s64 stamp = 0;              // the vertical blank that showed it first
    bool checks_masks = false;  // of the pixels below, which only the game's own picture has
    bool lost_texels = false;   // some that it shows are no longer there: it cannot be drawn again
    f32 matched = 0;            // the share of its records that have partners

    Offset corner() const { return {f32(display.x), f32(display.y)}; }
};

InterpPrimitive* interp_new_primitive(InterpFrame&);  // null: the frame is full
void interp_finish_frame(InterpFrame&);
u64 interp_retex_key(const InterpPrimitive&, const InterpFrame&);  // like the match key, but for any texels of the page
