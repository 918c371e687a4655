// The one picture that all nutcrackers wear.
#pragma once
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"

PackageFile nutcracker_material();  // "NUTKING"

// Where things are in it.
namespace nutcracker_paint {
inline constexpr Texels kFace{0, 0, 127, 31}, kCoat{0, 32, 63, 63}, kBoots{64, 32, 93, 46}, kBrass{96, 32, 127, 47},
    kTrousers{64, 48, 95, 63}, kSleeves{96, 48, 127, 63}, kBeard{0, 8, 27, 25}, kNose{52, 17, 75, 22};
}
