// Who holds the newest pixels. VRAM is kept three times: in gpu_vram, on the graphics card, and there once more,
// resolved, for textures to be read from. Tiles of VRAM are marked where one is ahead of another.
#pragma once
#include "graphics/vram.h"

#include <vector>

struct VramRect {
    s32 x, y, width, height;
    friend bool operator==(const VramRect&, const VramRect&) = default;
};

// A rectangle that may leave VRAM at the right and at the bottom, as up to four that don't: the rest comes in again on
// the other side.
class VramPieces {
public:
    VramPieces(s32 x, s32 y, s32 width, s32 height);
    const VramRect* begin() const { return pieces_; }
    const VramRect* end() const { return pieces_ + count_; }

private:
    void add(const VramRect& piece) {
        if (piece.width > 0 && piece.height > 0) pieces_[count_++] = piece;
    }
    VramRect pieces_[4];
    int count_ = 0;
};

class HwTiles {
public:
    // All of these take rectangles within VRAM.
    void draw(const VramRect&);   // by a primitive, on the card alone
    void write(const VramRect&);  // by a transfer, on the card as well
    void set_newer(const VramRect&);
    void clear_newer(const VramRect&);  // where the whole tile lies inside
    bool is_newer(const VramRect&) const;
    bool is_unresolved(const VramRect&) const;
    std::vector<VramRect> take_unresolved();

    // Every change of VRAM gets a number: textures that were made from it are older or newer.
    u32 stamp() const { return stamp_; }
    u32 newest_stamp(const VramRect&) const;

private:
    static constexpr s32 kColumns = kVramWidth / 32, kRows = kVramHeight / 8, kLargeRows = kVramHeight / 32;
    u32 newer_[kRows] = {}, unresolved_[kLargeRows] = {};  // a bit for each column
    bool any_unresolved_ = false;
    u32 stamps_[kRows][kColumns] = {}, stamp_ = 1;
};
