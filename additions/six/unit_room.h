// How many units the teams of six players may have: all together 24, and none may be left without.
#pragma once
#include "host/types.h"

#include <array>

constexpr u32 kMostUnitsOfSix = 24;

struct Crowd {
    u32 in_play = 0;  // strangers too
    u32 teams = 6;
    std::array<u32, 8> units{};  // by team
    std::array<bool, 8> is_out{};
    bool keeps_places = true;  // for teams that have no unit yet

    u32 places_kept(u32 except = ~0u) const;
};
u32 unit_quota(const Crowd&, u32 team, u32 wanted);                  // at the start
bool has_room(const Crowd&, u32 team, bool keeps_one_more = false);  // for one that comes later
