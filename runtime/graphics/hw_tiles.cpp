#include "graphics/hw_tiles.h"

#include <algorithm>

VramPieces::VramPieces(s32 x, s32 y, s32 width, s32 height) {
    const s32 right = std::min(width, kVramWidth - x), lower = std::min(height, kVramHeight - y);
    add({x, y, right, lower});
    add({0, y, width - right, lower});
    add({x, 0, right, height - lower});
    add({0, 0, width - right, height - lower});
}

namespace {

// The tiles that a rectangle touches.
struct Span {
    s32 first, end;

    Span(s32 at, s32 length, s32 tile) : first(at / tile), end(length > 0 ? (at + length - 1) / tile + 1 : first) {}
};

}  // namespace

void HwTiles::write(const VramRect& rect) {
    const Span columns(rect.x, rect.width, 32), rows(rect.y, rect.height, 8), large_rows(rect.y, rect.height, 32);
    for (s32 row = large_rows.first; row < large_rows.end; ++row)
        for (s32 column = columns.first; column < columns.end; ++column) unresolved_[row][std::size_t(column)] = true;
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
    const Span columns(rect.x, rect.width, 32), rows(rect.y, rect.height, 8);
    for (s32 row = rows.first; row < rows.end; ++row)
        for (s32 column = columns.first; column < columns.end; ++column) newer_[row][std::size_t(column)] = true;
}

void HwTiles::clear_newer(const VramRect& rect) {
    for (s32 row = (rect.y + 7) / 8; row < (rect.y + rect.height) / 8; ++row)
        for (s32 column = (rect.x + 31) / 32; column < (rect.x + rect.width) / 32; ++column)
            newer_[row][std::size_t(column)] = false;
}

bool HwTiles::is_newer(const VramRect& rect) const {
    const Span columns(rect.x, rect.width, 32), rows(rect.y, rect.height, 8);
    for (s32 row = rows.first; row < rows.end; ++row)
        for (s32 column = columns.first; column < columns.end; ++column)
            if (newer_[row][std::size_t(column)]) return true;
    return false;
}

bool HwTiles::is_unresolved(const VramRect& rect) const {
    if (!any_unresolved_) return false;
    const Span columns(rect.x, rect.width, 32), rows(rect.y, rect.height, 32);
    for (s32 row = rows.first; row < rows.end; ++row)
        for (s32 column = columns.first; column < columns.end; ++column)
            if (unresolved_[row][std::size_t(column)]) return true;
    return false;
}

std::vector<VramRect> HwTiles::take_unresolved() {
    std::vector<VramRect> runs;
    if (!any_unresolved_) return runs;
    for (s32 row = 0; row < kLargeRows; ++row) {
        for (s32 column = 0; column < kColumns; ++column) {
            if (!unresolved_[row][std::size_t(column)]) continue;
            const bool continues = column > 0 && unresolved_[row][std::size_t(column - 1)];
            if (continues) runs.back().width += 32;
            else runs.push_back({column * 32, row * 32, 32, 32});
        }
        unresolved_[row].reset();
    }
    any_unresolved_ = false;
    return runs;
}

u32 HwTiles::newest_stamp(const VramRect& rect) const {
    const Span columns(rect.x, rect.width, 32), rows(rect.y, rect.height, 8);
    u32 newest = 0;
    for (s32 row = rows.first; row < rows.end; ++row)
        for (s32 column = columns.first; column < columns.end; ++column) newest = std::max(newest, stamps_[row][column]);
    return newest;
}
