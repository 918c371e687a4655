// What the geometry coprocessor tells the GPU front end about the vertices that it projects: which places on the screen
// belong to the 3D world, and where between the pixels a vertex really lies. Places are screen positions without the
// drawing offset.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <bitset>
#include <iterator>

struct PreciseVertex {
    u32 key;
    s32 frame;
    f32 fx, fy;  // from the pixel to the vertex
    f32 depth;
};

class WorldVertexGrids {
public:
    // The geometry coprocessor asks these before it does the work.
    bool marking = false;  // 2D pieces are told from the 3D world
    bool precise = false;  // the setting `pgxp`, as of this frame
    bool unseen = false;   // the view that is being built is not shown here: neither counts

    void mark(s32 x, s32 y) {
        places_[page_][key(x, y)] = true;
        ++count_[page_];
    }
    void keep(s32 x, s32 y, f32 fx, f32 fy, f32 depth) { slot(key(x, y)) = {key(x, y), frame_, fx, fy, depth}; }

    // This frame and the one before count: a display list is drawn while the next one is built.
    bool is_world(s32 x, s32 y) const { return places_[0][key(x, y)] || places_[1][key(x, y)]; }
    s32 count() const { return count_[0] + count_[1]; }
    const PreciseVertex* find(s32 x, s32 y) const {
        const PreciseVertex& vertex = precise_[slot_number(key(x, y))];
        return vertex.key == key(x, y) && vertex.depth > 0 && frame_ - vertex.frame <= 1 ? &vertex : nullptr;
    }

    // The packets of 2D things that stand at a projected vertex, such as smoke and marks on targets.
    void place_packets(u32 begin, u32 end) {
        const Packets packets{begin & 0xFFFFFF, end & 0xFFFFFF};
        Packets& last = placed_[last_placed_];
        if (last.end == packets.begin) last.end = packets.end;
        else placed_[last_placed_ = (last_placed_ + 1) % std::size(placed_)] = packets;
    }
    bool is_placed(u32 packet) const {
        return std::ranges::any_of(
            placed_, [&](const Packets& packets) { return packet >= packets.begin && packet < packets.end; });
    }
    // Others are written there now: every frame, and every view of a frame, begins its packets' memory anew.
    void forget_packets(u32 begin, u32 end) {
        for (Packets& packets : placed_)
            if (packets.begin < (end & 0xFFFFFF) && packets.end > (begin & 0xFFFFFF)) packets = {};
    }

    void next_frame() { ++frame_; }
    void turn_page() { clear_page(page_ ^= 1); }
    void clear() {
        clear_page(0);
        clear_page(1);
        std::ranges::fill(precise_, PreciseVertex{});  // and no battle's first frame asks for its memory
    }

private:
    struct Packets {
        u32 begin, end;
    };

    static u32 key(s32 x, s32 y) { return (u32(y) & 0x7FF) << 11 | (u32(x) & 0x7FF); }
    static u32 slot_number(u32 key) { return key * 0x9E3779B1 >> 16; }
    PreciseVertex& slot(u32 key) { return precise_[slot_number(key)]; }
    void clear_page(int page) {
        places_[page].reset();
        count_[page] = 0;
    }

    std::bitset<2048 * 2048> places_[2];
    s32 count_[2] = {};
    int page_ = 0;
    s32 frame_ = 0;
    PreciseVertex precise_[65536] = {};
    Packets placed_[256] = {};
    u32 last_placed_ = 0;
};
inline WorldVertexGrids world_vertices;
