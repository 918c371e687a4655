// Display lists: packets of command words for the GPU. The header before the words holds their number in its top byte
// and, below it, where the next packet lies. An ordering table is a row of empty packets, drawn from the last one down.
#pragma once
#include "console/ram.h"

#include <initializer_list>

using Packet = Ptr<Ram<u32>>;  // the header, then the words

constexpr u32 kEndOfList = 0xFFFFFF;
constexpr u32 packet_link(Packet next) { return next.address & 0xFFFFFF; }

// What a drawing command's first word says, beside the colour: kDrawQuad | kDrawShaded | 0x0000FF
enum DrawingCommand : u32 {
    kDrawBlended = 0x02000000,
    kDrawTextured = 0x04000000,
    kDrawShaded = 0x10000000,  // a colour at each corner
    kDrawTriangle = 0x20000000,
    kDrawQuad = 0x28000000,
    kDrawLine = 0x40000000,
    kDrawBox = 0x60000000,
    kDrawDot = 0x68000000,
    kDrawBox8 = 0x70000000,  // 8 x 8
    kDrawBox16 = 0x78000000  // 16 x 16
};

// Two halves of a command word: a place or a size.
constexpr u32 packet_pair(s32 x, s32 y) { return (u32(y) & 0xFFFF) << 16 | (u32(x) & 0xFFFF); }

// The link stays as it is.
inline u32 packet_set_length(Packet packet, u32 words) {
    packet[0] = words << 24 | (packet[0] & 0xFFFFFF);
    return words;
}
inline u32 packet_write(Packet packet, std::initializer_list<u32> words) {
    for (u32 i = 1; u32 word : words) packet[i++] = word;
    return packet_set_length(packet, u32(words.size()));
}
