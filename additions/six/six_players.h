// Who plays in the six-player mode: an online game of five or six, or a test of VG_SIX. It gives a battle more players
// and teams than the console game has, whose tables then lie apart. Whoever plays alone has the game's own.
#pragma once
#include "host/types.h"

#include <array>

struct SixPlayers {
    u32 online = 0;                     // players of the online game; 0: there is none
    std::array<int, 2> sides{-1, -1};   // that players 5 and 6 have chosen; -1: none
    std::array<u32, 2> side_colours{};  // of their pictures, which light up when they choose
    bool has_computer_teams = false;    // the party's battles; call six_open_battles() when that changes
    u32 hill_teams = 0;                 // 3 or 4, while they play on Vuviva Rade, which was made for two
};
inline SixPlayers six_players;  // alike on every machine of an online game

bool six_is_played();  // in this match
u32 six_humans();
u32 six_teams();  // of the match; never fewer than its players
