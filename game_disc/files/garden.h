// What the garden table looks like in paintings: its wooden people, lanterns, clay and boards, by day and by night.
#pragma once
#include "game_disc/files/canvas.h"
#include "game_disc/files/looks/looks.h"
#include "game_disc/files/sides.h"

// Someone of this height who stands on (x, y), in a coat of this colour.
void paint_peg(Canvas&, double x, double y, double height, u32 coat, const FigureLook& = kSprigLook);
void paint_peg_in_the_air(Canvas&, double x, double y, double height, u32 coat, const FigureLook& = kSprigLook);
void paint_shadow(Canvas&, double x, double y, double height);
void paint_lantern(Canvas&, double x, double y, double size);
void paint_block(Canvas&, double x, double y, double size, u32 clay);  // (x, y): its lowest corner
void paint_popgun(Canvas&, double x, double y, double length);         // around (x, y)
void paint_board(Canvas&, const Shape& board, u32 dark = 0x5A3820, u32 light = 0xB07C48);
void paint_garden(Canvas&);  // the table at night
constexpr int kHungLanterns = 7;
constexpr double kLanternSize = 15;
Spot garden_lantern(const Canvas&, int number);  // its middle
Spot garden_window(const Canvas&);               // of the house behind it
void paint_window(Canvas&, Spot middle, u32 colour);
void paint_people(Canvas&);  // on it

// Who they are, from the back to the front. Places are parts of the picture's width and height.
struct Person {
    double x, y, height;
    u32 coat;
    const FigureLook* look;
};
constexpr Person kPeople[] = {{0.42, 0.80, 96, kSideColours[0], &kWhirlLook},
                              {0.62, 0.79, 92, kSideColours[7], &kThistleLook},
                              {0.32, 0.90, 118, kSideColours[2], &kMagpieLook},
                              {0.52, 0.93, 128, kSideColours[1], &kSprigLook},
                              {0.72, 0.91, 116, kSideColours[5], &kMalletLook}};
struct HeldPopgun {
    double x, y, length;
};
constexpr HeldPopgun kHeldPopgun = {0.56, 0.85, 62};

// The game's name over a picture of 640 x 480, and what it is
constexpr std::string_view kTitle = "PEGWICK", kSubtitle = "a battle on the garden table";
constexpr LetterPen kTitlePen = {.height = 88, .stroke = 15, .gap = 14}, kSubtitlePen = {.height = 16, .stroke = 2.2};
void write_title(Canvas&);
void write_subtitle(Canvas&, std::size_t letters = kSubtitle.size());
