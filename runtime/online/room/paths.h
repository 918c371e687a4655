// How the players of a game reach each other, and how long their inputs may travel.
#pragma once
#include "online/packets.h"

struct Paths {
    PerPlayer<PlayerSet> relays{};  // with whom each talks through the host
    int delay = 0;                  // frames between a pad's button and the game
};

// `guests` are players 1 and up. A delay asked for by hand holds, the host's before the guests'; 0: none.
Paths choose_paths(std::span<const GuestStatus> guests, int host_delay);

bool reach_each_other(std::span<const GuestStatus> guests, int a, int b);  // two players
