// What stands in the garden.
#pragma once
#include "levels/bind.h"

enum SceneryModel : u16 {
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
    kSceneryModels
};
// The last ones are no scenery: they tell which vehicle stands there.
enum SceneryKindNumber : u16 {
    kPlant,
    kWood,
    kStone,
    kBuilding,
    kPottery,
    kMatchboxStands,
    kThimbleStands,
    kSceneryKindsOfOurs
};

const char* scenery_name(SceneryModel model);
std::vector<PackageFile> scenery_textures();
std::vector<PackageFile> scenery_models();
std::vector<u8> kinds_of_scenery();
