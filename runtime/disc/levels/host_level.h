// In an online game everybody plays the host's levels.
#pragma once
#include "host/types.h"

#include <span>

// The host's level, by its package: one that this machine has, or one that comes as bytes and is kept. BATTLE SELECT
// then offers it alone, or every custom level. False: the level cannot be used.
bool disc_use_host_level(u64 package_hash, std::span<const u8> package, bool offer_all);
