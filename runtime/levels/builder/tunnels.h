#pragma once
#include "levels/builder/design.h"

// The block of a PLD file that joins each tunnel's mouth with the one half way round the map. Fail: there is none, or a
// mouth does not open to one square of ground.
std::vector<u8> builder_write_tunnels(const DesignMap& map);
