#pragma once
#include "host/types.h"

extern const u64 build_id;  // of the sources that the game was built from, equal on every system
