// The sides of teams, 0 to 8. kSideNeutral is nobody's.
#pragma once
#include "host/types.h"

constexpr int kSides = 9;

int free_side(u32 taken, int start, int direction);  // the next that has no bit in `taken`; -1: there is none
void six_choose_sides();                             // of the teams that the game's settings have no room for
