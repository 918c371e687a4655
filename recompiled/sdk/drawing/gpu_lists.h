// Display lists: packets of command words for the GPU. The header before the words holds their number in its top byte
// and, below it, where the next packet lies. An ordering table is a row of empty packets, drawn from the last one down.
#pragma once
#include "console/ram.h"

#include <initializer_list>

using Packet = Ptr<Ram<u32>>;  // the header, then the words

constexpr u32 kEndOfList = 0xFFFFFF;
constexpr u32 packet_link(Packet next) { return next.address & 0xFFFFFF; }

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
