// By what numbers the files of this disc know each other.
#pragma once
#include "host/types.h"

enum UnitKindNumber : u16 { kFighter = 1, kKindOfDeathmatch = 34, kUnitKinds = 62 };
enum WeaponNumber : u16 { kPopgun = 1, kWeaponOfDeathmatch = 40, kWeapons = 89 };
enum ShotNumber : u16 { kCork = 1, kShots = 83 };
enum EntryNumber : u16 { kEntryFighter, kEntryPopgun, kEntries = 85 };
