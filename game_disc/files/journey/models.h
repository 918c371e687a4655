// What stands on the journey's screen: the ground of each place, a thing that tells it from the others, and what is
// left of won missions.
#pragma once
#include "game_disc/files/picture.h"

#include <string>
#include <utility>

// What the models are made of, by name.
std::vector<std::pair<std::string, Picture>> materials_of_journey();
