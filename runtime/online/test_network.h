// A bad network on request, for tests: VG_NET_LOSS loses so many percent of what is sent, VG_NET_LAG delays it by so
// many milliseconds, VG_NET_CUT=1-2@600,3>1@0 cuts players off from each other, both ways or one, from a frame on.
#pragma once
#include "online/packets.h"

#include <deque>

class TestNetwork {
public:
    explicit TestNetwork(u32 seed = 1);

    // What goes out now in place of the packet: nothing, or more than one. Players count from 0, -1: none.
    std::vector<Outgoing> pass(Outgoing, int from, int to, u32 frame, s64 now);
    std::vector<Outgoing> due(s64 now);  // what has waited for its time

private:
    struct Cut {
        int from, to;
        u32 frame;
    };
    struct Delayed {
        s64 due;
        Outgoing packet;
    };
    u32 random_;
    int loss_ = 0, lag_ = 0;
    std::vector<Cut> cuts_;
    std::deque<Delayed> delayed_;
};
