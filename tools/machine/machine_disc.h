// A function of the game in machine code, as the disc's maker finds it in the console's memory.
#pragma once
#include "host/types.h"

struct MachineFunction {
    u32 address, image, function;  // the game's address, and where the code lies
};
