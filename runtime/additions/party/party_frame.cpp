#include "game_hooks.h"

bool menu_flow_in_setup() { return false; }
bool menu_flow_reached() { return false; }
void menu_reset() {}
void party_frame(CpuState&) {}
