// The game's random numbers. Everything by chance in a battle comes from here, in one order on every machine: never two
// calls in one expression.
#pragma once
#include "console/calls.h"

u32 sdk_rand();  // 0 to 32767
void sdk_srand(u32 seed);
