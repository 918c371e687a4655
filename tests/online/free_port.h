// A port for a room that a test opens: other tests run at the same time, also those of other checkouts.
#pragma once
#include "online/udp.h"

inline u16 free_port() {
    UdpSocket socket;
    socket.open({kLoopback, 0});
    return socket.port();
}
