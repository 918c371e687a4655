// The game's text in a language of the same disc that the player did not choose.
#pragma once
#include "host/types.h"

#include <string>
#include <vector>

std::vector<std::string> disc_language_text(u32 language);  // a line for each text; empty: this disc has none
