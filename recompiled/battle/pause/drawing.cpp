#include "battle/drawing/polygons.h"
#include "battle/pause/menu.h"
#include "sys/frames.h"

#include <algorithm>

namespace {

constexpr u32 kQuadWords = 9;  // with the header

struct Corner {
    s32 x, y;
    u32 colour;
};
void write_quad(Packet packet, u32 command, const Corner (&c)[4]) {
    const auto place = [&](u32 i) { return packet_pair(c[i].x, c[i].y); };
    packet_write(
        packet, {command | c[0].colour, place(0), c[1].colour, place(1), c[2].colour, place(2), c[3].colour, place(3)});
    packet_insert(current_frame().list, packet);
}

// Room for a drawing as a whole, whether or not it needs all of it.
Packet take_quads(u32 count) {
    const Packet packets = frame_take(count * kQuadWords);
    if (packets) current_frame().packets += count;
    return packets;
}

void draw_shade(s32 x, s32 y, s32 width, s32 height) {
    const Packet packet = frame_packet(
        {drawing_mode(kBlendHalf), kDrawBox | kDrawBlended, packet_pair(x, y), packet_pair(width, height)});
    if (!packet) return;
    current_frame().packets += 1;
    packet_insert(current_frame().list, packet);
}

u32 mix(u32 from, u32 to, u32 share) {  // of 4096
    u32 colour = 0;
    for (u32 shift = 0; shift < 24; shift += 8)
        colour |= ((from >> shift & 0xFF) * (4096 - share) + (to >> shift & 0xFF) * share) >> 12 << shift;
    return colour;
}

}  // namespace

void eng_menu_draw_box(Ptr<GpuRect> box) {
    constexpr u32 kWhite = 0xFFFFFF, kBlack = 0;
    constexpr s32 kSide = 16, kTop = 8;
    const s32 left = box->x, top = box->y, right = left + box->w, bottom = top + box->h;
    const Corner outer[] = {{left - kSide, top - kTop, kWhite},
                            {right + kSide, top - kTop, kWhite},
                            {left - kSide, bottom + kTop, kWhite},
                            {right + kSide, bottom + kTop, kWhite}};
    const Corner inner[] = {{left, top, kBlack}, {right, top, kBlack}, {left, bottom, kBlack}, {right, bottom, kBlack}};
    constexpr u32 kBands[][2] = {{0, 2}, {0, 1}, {3, 2}, {3, 1}};  // left, top, bottom, right
    for (const auto& [a, b] : kBands)
        if (const Packet band = take_quads(1))
            write_quad(band, kDrawQuad | kDrawShaded | kDrawBlended, {outer[a], outer[b], inner[a], inner[b]});
    draw_shade(left, top, box->w, box->h);
    draw_shade(left - kSide, top - kTop, box->w + 2 * kSide, box->h + 2 * kTop);
}

void eng_menu_draw_screen_corners(u32 colour) {
    struct Bar {
        s32 x, y, width, height;
    };
    constexpr Bar kBars[] = {{4, 4, 64, 4},   {4, 8, 8, 28},   {572, 4, 64, 4},   {628, 8, 8, 28},
                             {4, 196, 8, 28}, {4, 224, 64, 4}, {628, 196, 8, 28}, {572, 224, 64, 4}};
    Packet packet = take_quads(std::size(kBars));
    if (!packet) return;
    for (const auto& [x, y, width, height] : kBars) {
        write_quad(packet, kDrawQuad | kDrawShaded,
                   {{x, y, colour}, {x + width, y, colour}, {x, y + height, colour}, {x + width, y + height, colour}});
        packet = packet + kQuadWords;
    }
}

// Five parts, each from one colour to the next.
void eng_menu_draw_volume_bar(u16 x, u16 y, u16 volume) {
    constexpr Ptr<Ram<u32>> kColours{0x80051EC0};  // [6] 0x00bbggrr
    constexpr u32 kParts = 5, kPartVolume = 410, kWhole = 4096;
    constexpr s32 kWidth = 25, kHeight = 7;
    Packet packet = take_quads(kParts);
    if (!packet) return;
    s32 left = x;
    u32 rest = volume;
    for (u32 part = 0; part < kParts && rest > 0; ++part) {
        const u32 share = std::min(rest * kWhole / kPartVolume, kWhole);
        const s32 right = left + s32(share * kWidth / kWhole), bottom = y + kHeight;
        const u32 from = kColours[part], to = mix(from, kColours[part + 1], share);
        write_quad(packet, kDrawQuad | kDrawShaded,
                   {{left, y, from}, {right, y, to}, {left, bottom, from}, {right, bottom, to}});
        packet = packet + kQuadWords;
        left = right;
        rest -= std::min(rest, kPartVolume);
    }
}

static const TranslatedFunctions functions(kEng, {
    {0x800ADFDC, translated<eng_menu_draw_box>},
    {0x800AE2A4, translated<eng_menu_draw_screen_corners>},
    {0x800AE558, translated<eng_menu_draw_volume_bar>},
});
