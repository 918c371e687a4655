// What a waiting room's thread and the rest of the game tell each other.
#pragma once
#include "online/players.h"

#include <deque>
#include <optional>

struct RoomStatus {
    RoomStage stage = RoomStage::none;
    bool host = false, quick = false;
    bool can_start = false;
    std::string code, address;  // by which others join
    std::string error, notice;  // why it failed; why the host has no room code
    int count = 0;              // players in the room
    int me = 0;                 // -1: not told yet
    int percent = 0;            // of what is being fetched
    int slots = 4;
    PerPlayer<int> ping{-1, -1, -1, -1, -1, -1};  // milliseconds, -1: unknown
    PerPlayer<SlotState> slot{};
    PerPlayer<std::string> names;
    BattleChoice battle = kNoBattle;  // the host's

    std::vector<ChatLine> heard;  // to be shown: lines and emotes that this machine accepted. Whoever shows takes them
};

struct RoomWishes {  // the room takes the first four once
    bool leave = false, start = false;
    int emote = 0;
    std::deque<std::string> lines;

    BattleChoice battle = kNoBattle;
    u64 level = 0;            // the custom level that is the battle's map; 0: it is none
    u8 player_counts = 0xFF;  // bit n: the battle is for n players too
    MatchRules rules;
};
