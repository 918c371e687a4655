// Gamepads where there is no system to ask: what the player of a test holds.
#pragma once
#include "launcher/system.h"

inline PadButtons headless_pads;
