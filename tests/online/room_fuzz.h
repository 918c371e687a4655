// A waiting room among strangers: any packets, from members, neighbours and the server's relay, at any time.
#pragma once
#include "online/room/room.h"

#include <fuzzer/FuzzedDataProvider.h>

inline RoomSelf fuzzed_self(u32 id) {
    RoomSelf self;
    self.id = id;
    self.cards = {std::vector<u8>(kCardSize), std::vector<u8>(kCardSize)};
    self.read_package = [](u64 level) { return std::vector<u8>(level & 1 ? 3000 : 0); };
    self.why_unusable = [](std::span<const u8> package) { return package.size() & 1 ? "odd" : ""; };
    return self;
}

inline UdpAddress fuzzed_address(FuzzedDataProvider& input) {
    const u32 machine = input.ConsumeIntegralInRange<u32>(0, 7);
    return input.ConsumeBool() ? relay_address(int(machine)) : UdpAddress{0x0A000001 + machine, 7845};
}

inline void fuzz_room(Room& room, FuzzedDataProvider& input, s64 now) {
    RoomWishes wishes;
    while (input.remaining_bytes() && !room.is_over()) {
        now += input.ConsumeBool() ? input.ConsumeIntegral<u8>() : 10 * input.ConsumeIntegral<u8>();
        std::vector<u8> datagram = {'V', 'G', 'N', 'P', input.ConsumeIntegralInRange<u8>(1, 16)};
        const std::vector<u8> body = input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>());
        datagram.insert(datagram.end(), body.begin(), body.end());
        if (!body.empty()) datagram.resize(kLargestPeerPacket);  // zeros, but for the shortest packets

        std::vector<Incoming> packets;
        const UdpAddress from = fuzzed_address(input);
        if (std::optional<PeerPacket> packet = peer_read(datagram)) packets.push_back({from, std::move(*packet)});
        if (input.ConsumeBool()) {
            wishes.start = true;
            wishes.emote = input.ConsumeIntegralInRange(0, 4);
            wishes.level = input.ConsumeIntegral<u8>();
            wishes.lines = {"hello"};
        }
        room.step(now, packets, wishes);
    }
}
