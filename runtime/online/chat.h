// Lines and quick words between the players of a waiting room or a game. Guests say theirs to the host, who passes on
// what it hears.
#pragma once
#include "online/packets.h"
#include "online/rate.h"

#include <deque>

class Chat {
public:
    // What another player says; false: it says too much at once, and nobody hears it.
    bool hear(int player, const Emote&, s64 now);
    bool hear(int player, const ChatMessage&, s64 now);

    // What this machine's player wishes to say and may say now: packets for the others.
    std::vector<PeerPacket> say(int me, int& emote, std::deque<std::string>& lines, s64 now);

    std::vector<ChatLine> heard;  // this player's own words too. Whoever shows them takes them

private:
    PerPlayer<Rate> lines_, emotes_;
};
