// A port for a room that a test opens: other tests run at the same time, also those of other checkouts.
#pragma once
#include "online/udp.h"

#include <random>

// Below those that a system gives to whoever asks for any, or one of them takes it before the room does.
inline u16 free_port() {
    static std::random_device random;
    for (;;) {
        const u16 port = u16(10'000 + random() % 20'000);
        if (UdpSocket().open({0, port})) return port;
    }
}
