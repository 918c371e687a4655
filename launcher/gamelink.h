// Starting the game, and following it until it ends.
#pragma once
#include <string>
#include <vector>

inline bool game_running = false;

// With `hide` the launcher's window is away until the game ends. A failure is told to the player.
void gamelink_start_game(const std::vector<std::string>& options, bool hide);
void gamelink_shutdown();  // the launcher ends: no hidden game stays behind
