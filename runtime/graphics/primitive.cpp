#include "graphics/primitive.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

void PrimitiveVertex::place(f32 exact_x, f32 exact_y) {
    x = s32(std::floor(exact_x));
    y = s32(std::floor(exact_y));
    fx = exact_x - f32(x);
    fy = exact_y - f32(y);
    exact = true;
}

TexelBox texel_box(const Primitive& record) {
    const PrimitiveVertex& first = record.vertex[0];
    if (record.kind == Primitive::rectangle) return {first.u, first.v, u32(record.width), u32(record.height)};
    const auto corners = std::span(record.vertex, record.count);
    const auto [u1, u2] = std::ranges::minmax(corners | std::views::transform(&PrimitiveVertex::u));
    const auto [v1, v2] = std::ranges::minmax(corners | std::views::transform(&PrimitiveVertex::v));
    return {u1, v1, u2 - u1 + 1u, v2 - v1 + 1u};
}
