#pragma once
#include "launcher/system.h"

inline PadButtons headless_pads;  // what the player of a test holds
