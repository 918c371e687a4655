// What the CD library writes to the log. Only people who work on the game want to read it.
#pragma once
#include "host/types.h"

s32 sdk_cd_set_debug_level(s32 level);  // 0: nothing but time-outs, 1: failures, 2: all it does. Gives the old one
