#include "game_hooks.h"

void six_reshape_ground(CpuState&) {}
