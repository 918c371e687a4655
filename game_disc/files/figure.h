// The wooden figures that fight in the garden. What makes one of them is a row of data: its colours, its face, and what
// it is built of beside arms and legs.
//
//     const FigureLook kOwl = {.wood = 0x8A6A48, .bright = 0xF0C040, .face = owl_face, .hat = ears, .pack = tail};
//
// Each has one picture. It goes around the body, and below that lie four cloths for all else.
#pragma once
#include "game_disc/files/model.h"
#include "game_disc/files/picture.h"
#include "levels/bind.h"

// Its colours. Those with shades run from dark to light.
constexpr int kNothing = 0, kInk = 1, kWood = 2, kSide = 7, kBright = 11, kWhite = 14, kCheek = 15;
constexpr int kWoods = 5, kSides = 4, kBrights = 3;

// Around the body: x counts from the nose, to -64 and 63 at the back, y from the top of the body (0) to its end (47).
// Where a face gives kNothing there is wood, and the side's colour around it.
using FaceRule = int (*)(int x, int y);
using ClothRule = int (*)(int x, int y);  // 32 x 16 texels
using FigurePart = void (*)(NodeMaker&);  // y is smaller upwards, z is smaller to the back

constexpr Texels kBodyCloth{0, 0, 127, 47};
constexpr Texels kLimbCloth{0, 48, 31, 63}, kHatCloth{32, 48, 63, 63}, kPackCloth{64, 48, 95, 63},
    kTrimCloth{96, 48, 127, 63};

int grained(int x, int y);  // wood
int painted(int x, int y);
int white(int x, int y);
int unseen(int x, int y);
int merry_face(int x, int y);
int round_eyes(int x, int y);  // without all else

// An oval
bool is_in(int x, int y, int middle_x, int middle_y, int half_width, int half_height);

void round_body(NodeMaker&);  // 150 around (0, -270, 0)

struct FigureLook {
    u32 wood, bright;  // 0xRRGGBB
    FaceRule face = merry_face;
    FigurePart body = round_body;
    FigurePart hat = nullptr;      // from the top of the head, 35 below that of the round body
    FigurePart pack = nullptr;     // from the middle of the back
    FigurePart in_hand = nullptr;  // drawn over both hands at the times that the game chooses for the kind
    ClothRule limbs = grained, hat_cloth = grained, pack_cloth = grained, trim = painted;
};

ModelMaker figure_model(const std::string& name, const FigureLook&, int size = 1);
Picture figure_picture(const FigureLook&, u32 first_side = 0);  // with a colour table for each side
std::vector<u32> figure_colours(const FigureLook&, u32 side);   // 0xRRGGBB
std::vector<PackageFile> figure_files(const std::string& name, const FigureLook&, u32 first_side = 0, int size = 1);
