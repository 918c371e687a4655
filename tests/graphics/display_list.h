// Random work for the renderers.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <random>
#include <vector>

// Drawing commands with an eye for the edges: places in and just around the drawing area, sizes of 0 and 1, textures
// that wrap around, and now and then anything at all.
class DisplayList {
public:
    // The seed and the order of calls settle the whole sequence, so within one build a list can be
    // made again from its seed.
    explicit DisplayList(u32 seed) : random_(seed) {}

    // Each call gives one whole packet, so its words can be sent on as they are. Of the 12
    // numbers, 7 to 11 all fall to polygons, which makes them the most frequent.
    std::vector<u32> next() {
        switch (number(12)) {
            case 0: return state();
            case 1: return {0x02000000 | colour(), any_place(), any_size()};
            case 2: return {0x80000000, any_place(), any_place(), any_size()};
            case 3: return upload();
            case 4:
            case 5: return rectangle();
            case 6: return lines();
            default: return polygon();
        }
    }

    std::vector<u32> upload() {
        const u32 width = 1 + number(200), height = 1 + number(60);
        std::vector<u32> words{0xA0000000, any_place(), height << 16 | width};
        // A word carries two pixels, so an odd count is rounded up: 3 by 1 takes 2 words. About a
        // quarter of the words are 0, because a texel of 0 is transparent and would hardly come up
        // by chance.
        for (u32 i = 0; i < (width * height + 1) / 2; ++i) words.push_back(number(4) ? any() : 0);
        return words;
    }

private:
    u32 any() { return u32(random_()); }
    u32 number(u32 below) { return any() % below; }
    // A quarter of the colours are 0x808080, which leaves a texture's own colours unchanged.
    u32 colour() { return number(4) ? any() & 0xFFFFFF : 0x808080; }
    u32 any_place() { return number(512) << 16 | number(1024); }
    // One size in eight may reach 511 lines by 1023 pixels, and so wrap around VRAM's edges from
    // most places.
    u32 any_size() { return number(8) ? number(60) << 16 | number(100) : any() & 0x01FF03FF; }

    // Inside the drawing area or a little outside; the offset is always 0 then.
    u32 place() {
        if (number(20) == 0) return any();
        // Coordinates have 11 bits with a sign: with left_ at 0 and a 3 drawn, x is -7 and goes
        // out as 0x7F9.
        return (u32(top_ + s32(number(70)) - 10) & 0x7FF) << 16 | (u32(left_ + s32(number(90)) - 10) & 0x7FF);
    }

    std::vector<u32> state() {
        switch (number(7)) {
            case 0:
            case 1: return {0xE1000000 | (any() & 0x37FF)};
            case 2: return {0xE2000000 | (number(2) ? any() & 0xFFFFF : 0)};
            case 3:
                // Kept for place() and for the lower right corner, which both aim near the newest
                // upper left one.
                left_ = s32(number(1024));
                top_ = s32(number(512));
                return {0xE3000000 | u32(top_) << 10 | u32(left_)};
            case 4:
                // Capped at VRAM's last line and column, since a larger value would run into the
                // neighbouring bits.
                return {0xE4000000 | std::min(u32(top_) + number(60), 511u) << 10 |
                        std::min(u32(left_) + number(80), 1023u)};
            case 5: return {0xE5000000 | (number(4) ? 0 : any() & 0x3FFFFF)};
            default: return {0xE6000000 | (number(3) ? 0 : number(4))};
        }
    }

    std::vector<u32> polygon() {
        // The low five bits choose the kind: 16 is shading, 8 a fourth corner, 4 a texture. They
        // also decide how many words must follow.
        const u32 command = 0x20 | number(32);
        std::vector<u32> words{command << 24 | colour()};
        for (u32 i = 0; i < (command & 8 ? 4u : 3u); ++i) {
            if (i > 0 && (command & 16)) words.push_back(colour());
            words.push_back(place());
            // The second corner's upper half is the texture page. The mask clears bit 27, which is
            // the page's bit 11.
            if (command & 4) words.push_back(i == 1 ? (any() & 0xF7FFFFFF) : any());  // never a disabled texture
        }
        return words;
    }

    std::vector<u32> rectangle() {
        const u32 command = 0x60 | number(32);
        std::vector<u32> words{command << 24 | colour(), place()};
        if (command & 4) words.push_back(any());
        // Only size code 0 in bits 3 and 4 is followed by a size; the others stand for fixed
        // sizes, and an extra word would be taken for the next command.
        if (!(command & 0x18)) words.push_back(any_size());
        return words;
    }

    std::vector<u32> lines() {
        const u32 command = 0x40 | number(32), points = command & 8 ? 2 + number(70) : 2;
        std::vector<u32> words{command << 24 | colour(), place()};
        for (u32 i = 1; i < points; ++i) {
            if (command & 16) words.push_back(colour());
            // An end mark is known by the bits 0x50005000. The mask clears them, so no place can
            // end the line early and leave its remaining words to be read as commands.
            words.push_back(place() & 0x07FF07FF);
        }
        if (command & 8) words.push_back(0x55555555);
        return words;
    }

    std::mt19937 random_;
    s32 left_ = 0, top_ = 0;
};
