// What the additions ask about the battle that is played.
#pragma once
#include "battle/match/player.h"

bool battle_runs();                       // neither its start, its pause nor its end, and somebody plays
Ptr<MatchPlayer> player_of_pad(u32 pad);  // null: nobody in this battle
