// Where blocks fall for added bases.
#pragma once
#include "additions/six/added_bases.h"

std::vector<u16> square_zone(Place middle, u32 size);  // of half-cells, 128 in a row; none: it leaves the map
