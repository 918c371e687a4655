// From the command line to the running game, and back to the game's start after a soft reset.
#pragma once
#include <string>
#include <vector>

int startup_run(std::vector<std::string> arguments);  // the process's exit code

// Memory, clock and every device as after switching on; no renderer, memory cards or disc yet.
void startup_create_console();
void startup_reset_console();  // the same with the renderer that is there, as the reset button does
