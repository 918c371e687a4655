// Makes a code image of the game count as loaded, for tests that call its functions by address.
#pragma once
#include "console/bus.h"
#include "console/images.h"

inline void load_image(ImageId image) {
    for (const auto& [address, word] : code_images[image].signature) bus_write32(address, word);
}
