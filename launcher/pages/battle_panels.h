// The waiting room's two panels of choices: the battle, and what players see of one another.
#pragma once
#include "launcher/widgets/ui.h"
#include "online/link_lines.h"

void online_battle_settings(UiRect, const LauncherRoomStatus&);
void online_map_visibility(UiRect, const LauncherRoomStatus&);
