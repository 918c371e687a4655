// The level builder makes a new level from one of the game's own, the donor, and a text that draws the map (design.h).
// The same donor and text give the same bytes on every machine.
#pragma once
#include "levels/builder/donor.h"

constexpr u32 kMostLevelBytes = 327192;  // what the game's data file has room for in the place of the map Quarry

// False, with no level but a message, when the design or the data it takes from does not do. `read_entry` is asked for
// the models of rocks and pines, if the design has any.
bool builder_build_level(const char* design, std::span<const u8> donor, const BuilderEntryReader& read_entry,
                         std::vector<u8>& level, std::string& error);
