#include "launcher/gamelink.h"

void gamelink_start_game(const std::vector<std::string>&, bool) {}
void gamelink_shutdown() {}
