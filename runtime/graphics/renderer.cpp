#include "graphics/renderer.h"

#include <algorithm>
#include <span>

static bool too_large(const PrimitiveVertex* triangle) {
    const auto corners = std::span(triangle, 3);
    const auto [left, right] = std::ranges::minmax(corners, {}, &PrimitiveVertex::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &PrimitiveVertex::y);
    return right.x - left.x > 1023 || bottom.y - top.y > 511;
}

void Renderer::draw(const Primitive& record) {
    switch (record.kind) {
        case Primitive::rectangle:
            return draw_rect(record);
        case Primitive::line:
            return draw_line(record.vertex[0], record.vertex[1], record.mode, record.state);
        case Primitive::polygon:
            for (const PrimitiveVertex* triangle = record.vertex; triangle + 3 <= record.vertex + record.count;
                 ++triangle)
                if (!too_large(triangle)) draw_triangle(triangle, record.mode, record.state);
    }
}
