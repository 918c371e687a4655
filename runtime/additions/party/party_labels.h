// What the set-up says to the players of an online game, over the game's own pictures and alike on every machine.
#pragma once
#include "additions/party/party.h"

void draw_party_labels(const Party&, int players, PlayerSet gone);
