// By what numbers the files of this disc know each other.
#pragma once
#include "host/types.h"

constexpr u32 kAllLevels = 46;

enum UnitKindNumber : u16 { kFighter = 1, kKindOfDeathmatch = 34, kAllKinds = 62 };
enum WeaponNumber : u16 { kPopgun = 1, kPepperPot, kAcornSling = 4, kWeaponOfDeathmatch = 40, kAllWeapons = 89 };
enum ShotNumber : u16 { kCork = 1, kPeppercorn, kAcorn = 4, kAllShots = 83 };
constexpr u32 kAllMapObjects = 84;

// What slots and blocks hold.
enum EntryNumber : u16 { kEntryFighter, kEntryPopgun, kEntryPepperPot, kEntryAcornSling, kAllEntries = 85 };
