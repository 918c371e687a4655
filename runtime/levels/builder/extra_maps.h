// The maps that the game gets beyond its own 46, as the level builder makes them on the player's machine.
#pragma once

struct ExtraMap {
    const char* name;
    const char* design;  // see levels/builder/design.h
};
extern const ExtraMap kExtraMaps[2];
