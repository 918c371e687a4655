// What the kinds of figures look like.
#pragma once
#include "game_disc/files/figure.h"

extern const FigureLook kSprigLook, kTwigLook, kGuestLook, kBellowsLook, kMagpieLook, kThistleLook, kWhirlLook,
    kMalletLook;                     // team.cpp
extern const FigureLook kHollyLook;  // winter.cpp

// Strangers, whom only missions bring
extern const FigureLook kGingerbreadLook, kCrumbleLook, kBakerLook, kStamperLook;  // oven.cpp
extern const FigureLook kTomcatLook, kMouseLook;                                   // cleaner.cpp
extern const FigureLook kKingLook;                                                 // king.cpp
extern const FigureLook kCardLook;                                                 // cards.cpp
