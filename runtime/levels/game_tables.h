// Sizes of the game's own tables that a level fills. The game's records have them from here, and so has the check of
// levels, which nobody may overfill.
#pragma once
#include "host/types.h"

constexpr u32 kMostModels = 290, kMostModelHandles = 290, kMostShapes = 290, kMostRoutes = 10;
