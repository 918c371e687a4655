// What the players of a waiting room or a game say, as this machine shows it: on the screen, and in the launcher.
#pragma once
#include "online/link_lines.h"

#include <optional>

void heard_show(const ChatLine&, const std::string& name);
std::optional<ChatLine> heard_take();  // for the launcher, the oldest first
