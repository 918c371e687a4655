// The launcher's colours, alpha in the top byte.
#pragma once
#include "host/types.h"

using Colour = u32;

constexpr Colour kBackground = 0xFF121318;
constexpr Colour kSideBar = 0xFF1A1B21;
constexpr Colour kCard = 0xFF1E1F25;    // and the footer, and lists that open
constexpr Colour kDialog = 0xFF292A2F;  // lies over the page
constexpr Colour kRaised = 0xFF34343A;
constexpr Colour kText = 0xFFE3E1E9;
constexpr Colour kQuietText = 0xFFC5C6D0;
constexpr Colour kOutline = 0xFF8F909A;
constexpr Colour kDivider = 0xFF45464F;
constexpr Colour kGold = 0xFFEBC248, kOnGold = 0xFF3E2E00;  // what the player does next
constexpr Colour kBlue = 0xFFB4C5FF, kOnBlue = 0xFF00297A;  // captions, and a second thing to do
constexpr Colour kSelected = 0xFF3F4759, kOnSelected = 0xFFDCE2F9;
constexpr Colour kGood = 0xFF9AD49A, kBad = 0xFFFFB4AB;
constexpr Colour kFocusRing = 0xFFBFC6DC;

constexpr float kDisabled = 0.38f;  // what cannot be used is this opaque

constexpr Colour faded(Colour colour, float by) {  // its alpha becomes that part of itself
    return (colour & 0xFFFFFF) | u32(float(colour >> 24) * by) << 24;
}
