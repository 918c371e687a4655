#include "game_hooks.h"

void six_reshape_ground(CpuState&) {}
void six_open_battles() {}
