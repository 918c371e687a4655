// The one network of a waiting room and its game: a socket, the matchmaking server's relay, and the test switches.
#pragma once
#include "online/packets.h"
#include "online/server_link.h"
#include "online/test_network.h"

class Transport {
public:
    Transport() = default;
    Transport(const Transport&) = delete;
    ~Transport();  // leaves the server's room

    bool open(u16 port);  // 0: any free one
    u16 port() const { return socket_.port(); }

    // Times are milliseconds. An address with port 0 is reached through the server.
    void send(const Outgoing&, s64 now);
    std::optional<Incoming> receive(s64 now);     // nothing: none waits, or this call's share is taken
    void send_to_server(s64 now, bool announce);  // what is due; `announce`: this machine can be joined
    bool wait(u32 milliseconds) const { return socket_.wait(milliseconds); }

    std::optional<ServerLink> server;
    std::vector<std::vector<u8>> from_referee;  // what it said, for whoever takes it

    // For the test network, which knows players and frames.
    std::function<int(UdpAddress)> player_at;  // -1: nobody's
    int me = 0;
    u32 frame = 0;

private:
    void put(const Outgoing&);
    std::optional<std::span<const u8>> unwrap(std::span<u8> datagram, UdpAddress& from);

    UdpSocket socket_;
    TestNetwork test_;
    int taken_ = 0;
};
