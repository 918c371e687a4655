// The game's end of the link with the launcher that has started it: datagrams on this machine, a line each. The
// launcher shows the waiting room meanwhile, and this window waits hidden. What the host calls is in host/hooks.h.
#pragma once
#include <string_view>

void link_send_bye(std::string_view reason);  // why the online game has ended
