// What the set-up says to the players of an online game, over the game's own pictures and alike on every machine.
#pragma once
#include "additions/party/party.h"

struct PartyLabel {
    const char* words = "";
    u32 colour = 0;
};
PartyLabel party_label(const Party&, int player, PlayerSet gone);
void draw_party_labels(const Party&, int players, PlayerSet gone);
