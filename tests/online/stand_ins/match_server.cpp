// match_server_stand_in [PORT]: a matchmaking server for the games of this machine.
#include "tests/online/match_server.h"

#include "host/clock.h"
#include "host/text.h"

#include <cstdio>

int main(int count, char** arguments) {
    const u16 port = count > 1 ? u16(text_number(arguments[1])) : kServerPort;
    UdpSocket socket;
    if (!socket.open({kLoopback, port})) {
        std::fprintf(stderr, "Port %u is taken.\n", port);
        return 1;
    }
    MatchServer server(std::random_device{}());
    for (;;) {
        constexpr u32 kPass = 4;  // milliseconds: a referee's frame is 16.7
        u8 buffer[kLargestPeerPacket];
        UdpAddress from;
        socket.wait(kPass);
        while (const std::optional<std::size_t> size = socket.receive(buffer, from))
            for (const Outgoing& answer : server.take(from, {buffer, *size}, clock_ms()))
                socket.send(answer.to, answer.bytes);
        for (const Outgoing& word : server.due(clock_ms())) socket.send(word.to, word.bytes);
    }
}
