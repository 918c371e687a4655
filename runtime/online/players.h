// Who plays together, and what each of them holds.
#pragma once
#include "online/link_lines.h"

constexpr int kMostPlayers = kLinkPlayers;  // player 0 is the host
template <class T>
using PerPlayer = std::array<T, kMostPlayers>;
using PlayerSet = u8;  // bit i: player i
constexpr PlayerSet only(int player) { return PlayerSet(1 << player); }
constexpr PlayerSet all_players(int players) { return PlayerSet((1 << players) - 1); }
constexpr bool has(PlayerSet players, int player) { return players >> player & 1; }

struct PadInput {  // as `PadPortState` has it
    u16 buttons = 0;
    u8 left_x = 128, left_y = 128, right_x = 128, right_y = 128;
    friend bool operator==(const PadInput&, const PadInput&) = default;
};

struct MatchRules {
    u8 radar = 1;               // Settings::OnlineRadar
    bool others_stats = false;  // the others' health and gommels are shown
    bool referee = false;       // the matchmaking server decides each frame's inputs
    friend bool operator==(const MatchRules&, const MatchRules&) = default;
};

constexpr BattleChoice kNoBattle{false, 0, 0, 1, 0};
