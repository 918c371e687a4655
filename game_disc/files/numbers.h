// By what numbers the files of this disc know each other.
#pragma once
#include "host/types.h"

constexpr u32 kAllLevels = 46;
enum ScriptNumber : u16 {
    kLastOneWins,
    kKeepersWin,
    kLastOneWinsAtTea,
    kKeepersWinAtTea,
    kLastOneWinsOnLawn,
    kKeepersWinOnLawn,
    kPotatoWinsAtTea,
    kFirstMissionScript
};

// Levels for battles of the players' own. The lawn opens to who has mastered the tea party.
enum BattleLevel : u16 { kGarden = 0, kTeaForSix = 6, kWideLawn = 41 };

// What is seen while a battle loads. A mission's picture has its level's number, counted from the garden's.
enum LoadingPicture : u16 { kPictureOfGarden = 334, kPictureOfTea = 340, kPictureOfLawn };

// What battles say at their start, counted from the first message.
enum OpeningMessage : s32 { kSaysLastOneWins = 47, kSaysKeepersWin, kSaysPotatoWins, kSaysButtons };

enum UnitKindNumber : u16 { kFighter = 1, kKindOfDeathmatch = 34, kKindOfLessons = 50, kAllKinds = 62 };
enum WeaponNumber : u16 {
    kPopgun = 1,
    kPepperPot = 2,
    kAcornSling = 4,
    kPeaPipe = 5,    // on the matchbox
    kMarbleGun = 6,  // on the thimble
    kWeaponOfDeathmatch = 40,
    kAllWeapons = 89
};
enum ShotNumber : u16 { kCork = 1, kPeppercorn, kAcorn = 4, kPea, kMarble, kAllShots = 83 };
// The game takes those below 7 for aircraft when they attack.
enum MapObjectNumber : u16 { kMatchbox = 17, kThimble, kAllMapObjects = 84 };

// What slots and blocks hold.
enum EntryNumber : u16 {
    kEntryFighter,
    kEntryPopgun,
    kEntryPepperPot,
    kEntryAcornSling,
    kEntryMatchbox,
    kEntryThimble,
    kAllEntries = 85
};

// Pictures of crates, among those that every battle has.
enum CrateToken : u16 {
    kHeartToken,
    kCorkToken,
    kBoltToken,
    kStarToken,
    kShieldToken,
    kFlakeToken,
    kBalloonToken,
    kQuestionToken,
    kCrateTokens
};
constexpr int kFirstCrateToken = 11;
