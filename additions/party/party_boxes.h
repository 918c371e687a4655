// The game's set-up has four places. With more players each has a box instead, and those without a place keep their
// sides here. Alike on every machine.
#pragma once
#include "additions/party/party.h"

bool choose_added_sides(const PerPlayer<u16>& pressed, int players);  // true: one of them has another
void draw_party_boxes(const Party&, int players, PlayerSet gone);
