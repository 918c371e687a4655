// What the level of this match gets for more teams than it was made for. The hooks fill it while the level loads, in
// the order of its parts.
#pragma once
#include "additions/six/added_bases.h"

#include <array>

struct SixLevel {
    std::vector<Place> own_bases{};
    bool adds_bases = false;  // else all that follows stays empty
    AddedBases added{};       // with a house and a flag pole for each, behind the level's own scenery:
    u32 first_house = 0;
    std::vector<Place> bases{};  // of all teams
    std::array<int, 8> house{};  // of each base, among the added ones; -1: one of the level's own
    bool has_new_ground = false;
};
inline SixLevel six_level;

void six_choose_bases();  // when ground and scenery are there

void level_ground(u32 column, u32 row, u32 radius, s16 height);  // around a corner of its cells
void level_ground_of_base(Place);
