// What stands on the ground of levels.
#pragma once
#include "levels/bind.h"

enum SceneryModel : u16 {
    // The garden
    kTree,
    kBush,
    kLantern,
    kPot,
    kHedge,
    kRock,
    kHouse,
    kFlagPole,
    kCup,
    kBook,
    kBeacon,
    kMushroom,
    kFlowers,
    // The kitchen
    kTeapot,
    kSugarBowl,
    kSugar,
    kSpoon,
    kJar,
    kCandle,
    kBiscuit,
    kCherry,
    kEgg,
    kOven,
    kMouseHole,
    kRollingPin,
    // The card table
    kDomino,
    kDie,
    kPawn,
    kChips,
    kCards,
    // The toy box
    kCastle,
    kLetterBlocks,
    kDrum,
    kSpinningTop,
    // Winter
    kFir,
    kSnowman,
    kFireBowl,
    kSnowyLantern,
    kSnowyHouse,
    kIce,
    kSnowWall,
    // The living room
    kSofa,
    kArmchair,
    kCushion,
    kWool,
    kSkittle,
    kFluff,
    kSlipper,
    kSceneryModels
};
// Those that end in "Stands" are no scenery: they tell which vehicle is there.
enum SceneryKindNumber : u16 {
    kPlant,
    kWood,
    kStone,
    kBuilding,
    kPottery,
    kMatchboxStands,
    kThimbleStands,
    kSweets,
    kIronware,
    kCleanerStands,
    kStronghold,
    kDrums,
    kSnow,
    kBalloonStands,
    kDustyThings,
    kSceneryKindsOfOurs
};

const char* scenery_name(SceneryModel model);

struct SceneryFiles {
    std::vector<PackageFile> textures, models;
};
SceneryFiles scenery_files(const std::vector<SceneryModel>& models);  // with the textures that these need

std::vector<u8> kinds_of_scenery();
