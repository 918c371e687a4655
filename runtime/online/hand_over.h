// What a game's host sets for all its players: the console's settings, memory cards, custom level, six players.
#pragma once
#include "online/session_plan.h"

bool hand_over_begin(SessionPlan&);  // takes cards and package out of it; false: the level cannot be played here
void hand_over_end();                // this machine's own again

// For who goes on alone after the game. Withdrawn with the cards.
inline constexpr const char* kHostsCardsNotice =
    "Saves are not kept now: the memory cards were the host's.\nONLINE gives you your own back.";
