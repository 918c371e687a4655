// Which players and rooms fit this game and this disc. Only the game can tell, so it is run for that once.
#pragma once
#include "online/room_list.h"

#include <optional>

enum class OnlineIdsState { none, asking, known, failed };

std::optional<GameIds> gamelink_online_ids();  // asks when they are not known yet
OnlineIdsState gamelink_online_ids_state();
