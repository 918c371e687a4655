// The waiting room's chat.
#pragma once
#include "launcher/widgets/colours.h"
#include "launcher/widgets/ui.h"
#include "online/link_lines.h"

constexpr Colour kPlayerColours[kLinkPlayers] = {kGold, kBlue, kBad, kGood, 0xFFE0B0FF, 0xFFFFCC80};

void online_chat_box(UiRect, const LauncherRoomStatus&);
void online_chat_typed(char);  // 8: Backspace
void online_send_chat();       // what is typed
