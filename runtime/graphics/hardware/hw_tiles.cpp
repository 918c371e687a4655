#include "graphics/hardware/hw_tiles.h"

#include <algorithm>
#include <bit>
#include <utility>

VramPieces::VramPieces(s32 x, s32 y, s32 width, s32 height) {
    const s32 right = std::min(width, kVramWidth - x), lower = std::min(height, kVramHeight - y);
    add({x, y, right, lower});
    add({0, y, width - right, lower});
    add({x, 0, right, height - lower});
    add({0, 0, width - right, height - lower});
}

namespace {

// The tiles that a rectangle touches, or those that lie inside it.
struct Span {
    s32 first, end;

    static Span touched(s32 at, s32 length, s32 tile) { return {at / tile, (at + length + tile - 1) / tile}; }
    static Span inside(s32 at, s32 length, s32 tile) { return {(at + tile - 1) / tile, (at + length) / tile}; }
    u32 bits() const { return end > first ? u32((u64(1) << end) - (u64(1) << first)) : 0; }
};

Span columns_of(const VramRect& rect) { return Span::touched(rect.x, rect.width, 32); }
Span rows_of(const VramRect& rect) { return Span::touched(rect.y, rect.height, 8); }
Span large_rows_of(const VramRect& rect) { return Span::touched(rect.y, rect.height, 32); }

bool any(const u32* rows, Span which, u32 bits) {
    return std::any_of(rows + which.first, rows + which.end, [bits](u32 row) { return row & bits; });
}

}  // namespace

void HwTiles::write(const VramRect& rect) {
    const Span columns = columns_of(rect), rows = rows_of(rect), large_rows = large_rows_of(rect);
    for (s32 row = large_rows.first; row < large_rows.end; ++row) unresolved_[row] |= columns.bits();
    any_unresolved_ = true;
    ++stamp_;
    for (s32 row = rows.first; row < rows.end; ++row)
        std::fill(stamps_[row] + columns.first, stamps_[row] + columns.end, stamp_);
}

void HwTiles::draw(const VramRect& rect) {
    write(rect);
    set_newer(rect);
}

void HwTiles::set_newer(const VramRect& rect) {
    const Span rows = rows_of(rect);
    for (s32 row = rows.first; row < rows.end; ++row) newer_[row] |= columns_of(rect).bits();
}

void HwTiles::clear_newer(const VramRect& rect) {
    const Span rows = Span::inside(rect.y, rect.height, 8), columns = Span::inside(rect.x, rect.width, 32);
    for (s32 row = rows.first; row < rows.end; ++row) newer_[row] &= ~columns.bits();
}

bool HwTiles::is_newer(const VramRect& rect) const { return any(newer_, rows_of(rect), columns_of(rect).bits()); }

bool HwTiles::is_unresolved(const VramRect& rect) const {
    return any_unresolved_ && any(unresolved_, large_rows_of(rect), columns_of(rect).bits());
}

std::vector<VramRect> HwTiles::take_unresolved() {
    std::vector<VramRect> runs;
    if (!any_unresolved_) return runs;
    for (s32 row = 0; row < kLargeRows; ++row)
        for (u32 tiles = std::exchange(unresolved_[row], 0); tiles;) {
            const s32 first = std::countr_zero(tiles), count = std::countr_one(tiles >> first);
            runs.push_back({first * 32, row * 32, count * 32, 32});
            tiles &= ~Span{first, first + count}.bits();
        }
    any_unresolved_ = false;
    return runs;
}

u32 HwTiles::newest_stamp(const VramRect& rect) const {
    const Span columns = columns_of(rect), rows = rows_of(rect);
    u32 newest = 0;
    for (s32 row = rows.first; row < rows.end; ++row)
        newest = std::max(newest, *std::max_element(stamps_[row] + columns.first, stamps_[row] + columns.end));
    return newest;
}
