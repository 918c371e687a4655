#include "host/hooks.h"

void link_init_from_options(std::span<const std::string>) {}
bool link_is_background() { return false; }
bool link_solo_battle_running() { return false; }
void link_poll() {}
void link_hand_over_next_battle() {}
