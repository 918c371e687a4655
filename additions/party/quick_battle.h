// A battle of one player against the computer, straight from the main menu.
#pragma once
#include "online/hooks.h"
#include "online/link_lines.h"

#include <optional>
#include <span>

struct CpuState;

bool menu_quick_battle_options(std::span<const std::string> arguments);  // false: they ask for none

// What stands behind --battle-now: map=12 type=0 cpus=3 limit=1 toys=0. A map may be a custom level's name.
std::optional<QuickBattle> quick_battle_options(std::span<const std::string> arguments);

bool start_battle(const BattleChoice&);  // from the screen where battles are chosen; false: no map fits
bool quick_battle_frame(CpuState&);      // true: it has led through this frame of the menus
