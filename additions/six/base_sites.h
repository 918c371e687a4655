// Where bases can stand.
#pragma once
#include "additions/six/added_bases.h"

#include <functional>
#include <span>

// The level's own, then the added ones; where no table has them, halfway between two neighbours.
std::vector<Place> base_places(std::span<const Place> own, const AddedBases&, u32 teams);

// The nearest place for a base, on the corners of the ground's cells. `wanted`: there is none.
Place nearest_site(Place wanted, const std::function<bool(Place)>& is_free);
