#include "graphics/primitive.h"

#include <algorithm>
#include <span>

TexelBox texel_box(const Primitive& record) {
    const PrimitiveVertex& first = record.vertex[0];
    if (record.kind == Primitive::rectangle) return {first.u, first.v, u32(record.width), u32(record.height)};
    const auto corners = std::span(record.vertex, record.count);
    const auto [u1, u2] = std::ranges::minmax(corners, {}, &PrimitiveVertex::u);
    const auto [v1, v2] = std::ranges::minmax(corners, {}, &PrimitiveVertex::v);
    return {u1.u, v1.v, u2.u - u1.u + 1u, v2.v - v1.v + 1u};
}
