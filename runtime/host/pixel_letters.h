// Letters for what is drawn over the game's picture.
#pragma once
#include "host/types.h"

#include <array>
#include <string_view>

struct PixelLetter {
    u32 advance = 0;             // to the next letter; its last column is empty
    std::array<u16, 15> rows{};  // bit 0: the left column
};

struct PixelFont {
    u32 above, height;                     // rows over a capital letter; of a letter in all
    std::array<PixelLetter, 256> letters;  // by their character; those that a font lacks are empty

    const PixelLetter& take_letter(std::string_view& text) const;  // its first one
    u32 width(std::string_view text) const;                        // without the gap behind the last letter
};
extern const PixelFont chip_letters;     // 5 x 7: capitals, digits and a few signs
extern const PixelFont display_letters;  // capitals are 9 high; small letters and accents
