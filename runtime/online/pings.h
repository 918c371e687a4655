// How far away the other players of a game are. Once a second each machine sends everybody a probe, which comes back.
// Without socket or clock: times are milliseconds, and a probe goes to its player `to`.
#pragma once
#include "online/packets.h"
#include "online/rate.h"

class Pings {
public:
    explicit Pings(int me) : me_(me) {}

    std::vector<PingProbe> due(PlayerSet playing, s64 now);
    // What `sender` has brought, from whomever: the answer, or what the host passes on.
    std::optional<PingProbe> take(int sender, const PingProbe&, PlayerSet playing, s64 now);

    std::optional<int> median(int player) const;  // of the last answers
    bool is_shown(int player) const;              // nobody looks at players who never answer

private:
    static constexpr int kKept = 5;
    struct Player {
        std::array<int, kKept> answers{};
        int answered = 0, asked = 0;
    };

    const int me_;
    PerPlayer<Player> players_;
    Rate rounds_;
};
