// ENG.BIN: how the cameras' modes see, and how they move.
#include "game_disc/data.h"

namespace {

// Three tables without a gap: ten presets of 4 bytes end at 0x80051A54, and the step's 8 bytes end
// at 0x80051A5C. An eleventh mode would overwrite its neighbour.
void lay_cameras() {
    constexpr u32 kPresets = 0x80051A2C, kFreeStep = 0x80051A54, kMotions = 0x80051A5C;  // by mode
    constexpr u32 kSlantwise = 0x8009FA48, kLow = 0x8009FA70, kFromOrigin = 0x8009FA88, kSteeply = 0x8009FAA4,
                  kFromAbove = 0x8009FABC, kFromBehind = 0x8009FAD8, kAsBefore = 0x8009FAF8;
    disc_words(kPresets, {kSlantwise, kLow, kFromOrigin, kAsBefore, kSteeply, kSteeply, kAsBefore, kSlantwise,
                          kFromBehind, kFromAbove});

    constexpr u32 kAroundOrFollows = 0x8009FB7C, kFollows = 0x8009FB88, kBehind = 0x8009FBB8, kFreely = 0x8009FC74,
                  kStands = 0x8009FE6C, kOnGround = 0x8009FE74, kToPoint = 0x8009FEA8, kToFace = 0x8009FED4,
                  kStays = 0x8009FEE4;
    // Has the same index as the presets: mode 9 sees kFromAbove and moves by kAroundOrFollows.
    disc_words(kMotions,
               {kFollows, kBehind, kFreely, kStands, kFollows, kOnGround, kStays, kToPoint, kToFace, kAroundOrFollows});
    // One unit along z, as 4096 is 1.0; the fourth number fills up the 8 bytes.
    disc_values(Ptr<Ram<s16>>{kFreeStep}, {0, 0, 4096, 0});
}

const DiscData data(kEng, {lay_cameras});

}  // namespace
