// GAME.BIN: how the bodies of vehicles turn, what holds aircraft up, and the motions of walkers.
#include "game_disc/data.h"

namespace {

void lay_axes() {
    disc_values<s16>({0x800C4628}, {0, 4096, 0, 0});  // upright: turns
    disc_values<s16>({0x800C4630}, {4096, 0, 0, 0});  // to the right: tilts
    disc_values<s16>({0x800C4BA0}, {0, 4096, 0, 0});  // upright: about which hovercraft lose their spin
    // Contact points, of which the first two are in front and the even ones on the left
    disc_values<u8>({0x801173AC}, {1, 0, 3, 2, 0, 2, 1, 3});
    disc_values<s16>({0x801173B4}, {512});  // a recoil turns little
}

void lay_flight() {
    disc_values<s16>({0x800C49D8}, {0, 4096, 0, 0});  // lift
    disc_values<s16>({0x800C4E20}, {4096, 0, 0, 0});  // to the right of a hovering helicopter
    disc_values<s16>({0x801173BA}, {80, 1024});       // lift by speed, and what stops a fall through the air
}

// First and last frame by motion: stands, sits, rises, sets off, walks, none, two blows, none, puts down, kicks
void lay_motions() {
    disc_values<u16>({0x801173C4}, {0, 0, 1, 1, 1, 10, 11, 20, 21, 50, 0, 0, 52, 68, 69, 84, 0, 0, 110, 125, 140, 150});
    constexpr u16 kAll = 0xFFFF, kArms = 0x000F;  // parts that each moves
    for (const u32 masks : {0x801173F0, 0x8011740C})
        disc_values<u16>({masks}, {kAll, kAll, kAll, kAll, kAll, kAll, kArms, kArms, kAll, kArms, kAll});
}

void lay_special_ones() {
    disc_values<u16>({0x800C4D70}, {1000, 500, 200, 0});  // the gate
    disc_values<s16>({0x800C4D78}, {0, -250, 0, 0});
    disc_values<s16>({0x800C4F10}, {0, -200, 600, 0});  // where the giant walker puts its load down
    disc_values<s16>({0x800C4F18}, {0, 0, 200, 0});
}

const DiscData data(kGame, {lay_axes, lay_flight, lay_motions, lay_special_ones});

}  // namespace
