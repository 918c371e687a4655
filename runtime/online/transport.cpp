#include "online/transport.h"

#include <limits>

constexpr int kShare = 512;  // datagrams of one call, so that a flood does not hold the game up

Transport::~Transport() {
    for (const Outgoing& late : test_.due(std::numeric_limits<s64>::max())) put(late);  // a goodbye is among it
    if (!server || !server->member()) return;
    for (int copies = 3; copies; copies--) socket_.send(server->address(), server->leave());
}

bool Transport::open(u16 port) { return socket_.open({0, port}); }

void Transport::send(const Outgoing& packet, s64 now) {
    const int to = player_at ? player_at(packet.to) : -1;
    for (const Outgoing& due : test_.pass(packet, me, to, frame, now)) put(due);
}

void Transport::send_to_server(s64 now, bool announce) {
    if (!server) return;
    for (std::vector<u8>& packet : server->due(now, announce)) send({server->address(), std::move(packet)}, now);
}

void Transport::put(const Outgoing& packet) {
    if (packet.to.port) return socket_.send(packet.to, packet.bytes);
    if (!server) return;
    const std::vector<u8> wrapped = server->wrap(relay_member(packet.to), packet.bytes);
    if (!wrapped.empty()) socket_.send(server->address(), wrapped);
}

// Of a datagram from the server what another member has sent: the address is that member's then.
std::optional<std::span<const u8>> Transport::unwrap(std::span<u8> datagram, UdpAddress& from) {
    const std::optional<ServerLink::Payload> payload = server->take(datagram);
    if (!payload) return {};
    from = payload->from;
    if (from != relay_address(kReferee)) return payload->bytes;
    if (from_referee.size() < kShare) from_referee.emplace_back(payload->bytes.begin(), payload->bytes.end());
    return {};
}

std::optional<Incoming> Transport::receive(s64 now) {
    for (const Outgoing& due : test_.due(now)) put(due);
    u8 buffer[kLargestPeerPacket];
    UdpAddress from;
    while (taken_++ < kShare) {
        const std::optional<std::size_t> size = socket_.receive(buffer, from);
        if (!size) break;
        std::optional<std::span<const u8>> bytes = std::span(buffer, *size);
        if (server && from == server->address()) bytes = unwrap({buffer, *size}, from);
        if (!bytes) continue;
        if (std::optional<PeerPacket> packet = peer_read(*bytes)) return Incoming{from, std::move(*packet)};
    }
    taken_ = 0;
    return {};
}
