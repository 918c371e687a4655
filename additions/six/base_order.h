// Which base each team gets online: by the frame in which the battle begins, and so alike on all machines.
#pragma once
#include "host/types.h"

#include <array>
#include <optional>
#include <string_view>

struct DrawnBases {
    std::array<u8, 8> bases{};  // by team; behind the level's own number they stand in order
    u32 seed = 0;
    bool is_given = false;
};
DrawnBases draw_bases(u32 session_frame, u32 bases);
// Of VG_BASES: the bases of all teams ("2,0"), or a seed. Nothing: it is no such list.
std::optional<DrawnBases> drawn_bases_from_text(std::string_view, u32 bases, u32 teams);
