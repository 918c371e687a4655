#include "graphics/renderer.h"

#include <algorithm>

static bool too_large(const PrimitiveVertex* triangle) {
    const auto [left, right] = std::minmax({triangle[0].x, triangle[1].x, triangle[2].x});
    const auto [top, bottom] = std::minmax({triangle[0].y, triangle[1].y, triangle[2].y});
    return right - left > 1023 || bottom - top > 511;
}

void Renderer::draw(const Primitive& record) {
    switch (record.kind) {
        case Primitive::rectangle: return draw_rect(record);
        case Primitive::line: return draw_line(record.vertex[0], record.vertex[1], record.mode, record.state);
        case Primitive::polygon:
            for (const PrimitiveVertex* triangle = record.vertex; triangle + 3 <= record.vertex + record.count;
                 ++triangle)
                if (!too_large(triangle)) draw_triangle(triangle, record.mode, record.state);
    }
}
