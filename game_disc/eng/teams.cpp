// Teams: what they can build, and which bases they get.
#include "battle/teams/members.h"
#include "game_disc/data.h"

#include <algorithm>
#include <array>

namespace {

void lay_teams() {
    disc_vtable(team_record_vtable, {0, 0x8007667C});
    disc_values(build_menu, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 0});
}

// Whoever arrives looks north. The first team gets a base in the south, 1 or 3, and so the table lies before it: each
// order comes twice.
void lay_base_orders() {
    std::array<u8, 4> order{0, 1, 2, 3};
    Ptr<Ram<u8>> place{0x800B3318};
    do {
        for (u32 i = 0; order[0] % 2 && i < 2; ++i)
            for (const u8 base : order) {
                *place = base;
                place = place + 1;
            }
    } while (std::ranges::next_permutation(order).found);
    disc_values<u8>({0x800B3378}, {0, 1, 2, 3, 1, 0, 2, 3});  // for fewer than four bases
}

const DiscData data(kEng, {lay_teams, lay_base_orders});

}  // namespace
