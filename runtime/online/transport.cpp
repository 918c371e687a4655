#include "online/transport.h"

constexpr int kShare = 512;  // datagrams of one call, so that a flood does not hold the game up

bool Transport::open(u16 port) { return socket_.open({0, port}); }

void Transport::send(const Outgoing& packet, s64 now) {
    const int to = player_at ? player_at(packet.to) : -1;
    for (const Outgoing& due : test_.pass(packet, me, to, frame, now)) put(due);
}

void Transport::put(const Outgoing& packet) const {
    if (packet.to.port) socket_.send(packet.to, packet.bytes);
}

std::optional<Incoming> Transport::receive(s64 now) {
    for (const Outgoing& due : test_.due(now)) put(due);
    u8 buffer[kLargestPeerPacket];
    UdpAddress from;
    while (taken_++ < kShare) {
        const std::optional<std::size_t> size = socket_.receive(buffer, from);
        if (!size) break;
        if (std::optional<PeerPacket> packet = peer_read({buffer, *size})) return Incoming{from, std::move(*packet)};
    }
    taken_ = 0;
    return {};
}
