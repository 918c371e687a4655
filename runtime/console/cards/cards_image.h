// A card image and the saves on it.
#pragma once
#include "console/cards/cards.h"

#include <set>

struct CardSave {
    std::string name;       // 1 to 20 characters
    std::vector<u8> bytes;  // whole blocks
};

void card_format_image(std::vector<u8>& image);

// False when it is no card image. A save whose chain of blocks is unusable has only its name added to `broken`.
bool card_extract_saves(std::span<const u8> image, std::vector<CardSave>& saves, std::set<std::string>& broken);

// Formats the image and gives each save its blocks while they last; returns how many got them.
u32 card_place_saves(std::vector<u8>& image, std::span<const CardSave> saves);
