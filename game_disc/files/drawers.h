// What the toys of a battle are, as its players choose them in the menus: the blocks hold these on every map. Missions
// have toys of their own (levels/tables.cpp).
#pragma once
#include "game_disc/files/numbers.h"

#include <iterator>

// Who fights: one kind can do more than the others.
enum SquadNumber : u32 { kWithMallet, kWithThistle, kWithBellows, kWithWhirl, kWithMagpie, kWithKing, kOfWinter };

struct Drawer {
    const char* name;
    SquadNumber squad;
    EntryNumber vehicle = kEntryMatchbox;  // in towers
};
// The second opens with Three minutes, the fourth under the lamp. Online all are open.
inline constexpr Drawer kDrawers[] = {
    {"Garden toys", kWithWhirl},     {"Heavy hands", kWithMallet}, {"Light as air", kWithThistle, kEntryBalloon},
    {"Snow and secrets", kOfWinter}, {"Hot air", kWithBellows},    {"Quick fingers", kWithMagpie}};
constexpr u32 kAllDrawers = 25;  // that the game asks for. Behind ours come ours again
constexpr const Drawer& drawer(u32 number) { return kDrawers[number % std::size(kDrawers)]; }

// Their small pictures in the menu: the first six are those of the garden toys, line by line.
enum ToyPicture : u16 { kFirstToyPicture = 1, kPictureOfBalloon = 7, kPictureOfSquad };
