// What a waiting room hands over when everyone is in: all that a game needs.
#pragma once
#include "online/transport.h"

#include <memory>

struct SessionPlan {
    int me = 0, players = 2, delay = 3;
    u32 host_id = 0;  // as the roster tells it
    struct Peer {
        std::string name;
        UdpAddress address;
        std::array<UdpAddress, 2> others;  // where its packets may come from too
        bool present = false;              // this machine talks to it, and not through the host
    };
    PerPlayer<Peer> peers;
    PerPlayer<PlayerSet> relays{};  // with whom each talks through the host
    BattleChoice battle = kNoBattle;
    MatchRules rules;  // their referee: it decides this game
    ConsoleSettings console;
    std::array<std::vector<u8>, 2> cards;
    u64 level = 0;  // the custom level; 0: none
    std::vector<u8> package;
    PerPlayer<SessionStart> starts;  // the host's, for guests that missed theirs
    std::unique_ptr<Transport> transport;
};
