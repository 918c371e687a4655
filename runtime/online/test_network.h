// A bad network on request, for tests.
#pragma once
#include "online/packets.h"

#include <deque>

struct BadNetwork {
    int loss = 0;           // percent of what is sent
    s64 lag = 0;            // milliseconds
    std::string cuts = "";  // VG_NET_CUT: "1-2@600": players 1 and 2 from frame 600 on; "3>1@0": what 3 sends to 1
};
BadNetwork bad_network_wanted();  // in hidden runs alone, but for the loss

class TestNetwork {
public:
    explicit TestNetwork(const BadNetwork& = bad_network_wanted());

    // What goes out now in its place: nothing, or more than one. Players count from 0, -1: none.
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
    static std::vector<Cut> read_cuts(std::string_view);
    bool loses(int from, int to, u32 frame);

    int loss_;
    s64 lag_;
    std::vector<Cut> cuts_;
    std::deque<Delayed> delayed_;
    u32 random_ = 1;
};
