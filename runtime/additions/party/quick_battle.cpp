#include "host/hooks.h"

bool menu_quick_battle_options(std::span<const std::string>) { return false; }
void menu_ask_quick_battle(const QuickBattle&) {}
