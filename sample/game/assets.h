// What the disc maker draws and the game shows: the file MOTHLAMP/GARDEN.PAK, and where its pictures go.
#pragma once
#include "status.h"

enum { kScreenWidth = 320, kScreenHeight = 240 };
// In video memory, beside the two frames.
enum { kSheetX = 320, kSheetY = 0, kColoursX = 320, kColoursY = 256, kGardenX = 512, kGardenY = 0 };

// The sheet holds 256 x 256 texels of 16 colours. A turned piece may show what is next to it, so there is a gap.
typedef struct Piece {
    uint8_t u, v, width, height;
} Piece;
static const Piece kLogo = {0, 0, 200, 36}, kFont = {0, 40, 8, 10}, kGlow = {128, 40, 64, 64};
static const Piece kLantern = {192, 40, 32, 32}, kWing = {0, 104, 16, 20}, kBody = {18, 104, 8, 20};
static const Piece kEmber = {28, 104, 8, 8}, kCrown = {38, 104, 9, 8};

// A row of 16 colours each; the moths' rows follow one another.
enum Colours { kLetters, kLogoGold, kLight, kPaper, kShadow, kThings, kMoth, kColourRows = kMoth + kPlayers };

// Instruments lie one behind the other in sound memory.
enum Instrument { kFlute, kHarp, kBass, kBell, kDrum, kSnare, kTick, kInstruments };
enum { kSoundBytes = 0x8000, kPackSum = 0x004C414D };

typedef struct Pack {
    uint16_t garden[kScreenHeight][kScreenWidth];
    uint16_t sheet[256][64];
    uint16_t colours[kColourRows][16];
    uint16_t icon_colours[16];
    uint8_t icon[16][8];  // 16 x 16, for the memory card
    uint32_t sound_at[kInstruments];
    uint8_t sound[kSoundBytes];
    uint32_t balance;  // makes the sum of all words kPackSum
} Pack;
