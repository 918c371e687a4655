// Players of a test who play by themselves (VG_SIX_AUTO): they come for the nearest of the others and strike.
#pragma once
#include "additions/six/added_bases.h"

#include <optional>

struct AutoPlayer {
    // The nearest other player, and how much of a turn (of 4096) the camera looks past it.
    struct Target {
        Place place;
        s32 angle;
    };

    u16 step(u32 player, u32 tick, std::optional<Place> unit, const std::optional<Target>&);  // what is held

private:
    Place last_{};
    u32 still_ = 0, wanders_until_ = 0;
};
