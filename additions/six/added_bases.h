// Where the game's own maps have room for more bases than they were made with. A map is known by its first base.
#pragma once
#include "host/types.h"

#include <string_view>
#include <vector>

struct Place {  // in the world
    s32 x = 0, z = 0;
    friend bool operator==(const Place&, const Place&) = default;
};
struct TurnedPlace : Place {
    s32 turn = 0;  // 4096 is a full one
};
struct AddedBase {
    Place base;  // its low corner
    TurnedPlace house, flag_pole;
    Place blocks_fall;  // 0, 0: nowhere
};
struct AddedBases {
    std::vector<AddedBase> bases;
    u32 houses = 0;               // of the first so many
    u32 zone = 0, zone_size = 0;  // blocks fall as in this zone of the level, in squares of so many half-cells
};
AddedBases added_bases_of(Place first_base);  // nothing: no map of the game

// VG_SIX_BASES: "x,z;x,z". VG_SIX_ZONES: the zone and its size, then for each base "x,z". VG_SIX_HOUSES: for each its
// house and its flag pole, "x,z,turn,x,z,turn".
AddedBases added_bases_from_text(std::string_view bases, std::string_view zones, std::string_view houses);
