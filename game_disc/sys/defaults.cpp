// SYS.BIN: how players begin, what the memory card shows of the game, and how a missing controller is told.
#include "game_disc/data.h"
#include "game_disc/files/numbers.h"

namespace {

constexpr u32 kNames = 0x80038FC0;  // nothing else lies from there to 0x80039680

void lay_players() {
    constexpr Ptr<Ram<u8>> kButtons{0x8003972C}, kMotors{0x80046A28};
    disc_values(kButtons, {14, 15, 11, 10, 8, 12, 9, 13});  // cross, square, R1, L1, L2, triangle, R2, circle
    disc_values(kMotors, {0, 1, 255, 255, 255, 255});       // the byte for each of a pad's motors
    u32 name = kNames;
    for (u32 player = 0; const std::string_view name_of : {"WICK", "PEG", "MOSS", "CLAY"}) {
        disc_text({name}, name_of);
        disc_words(0x80039764 + 4 * player++, {name});
        name += 16;  // twelve letters are copied
    }
}

// A text that names the missing controllers, in pieces.
void lay_controller_message() {
    disc_text({0x80039700}, "_C%s\n");
    disc_text({0x80039708}, " %s");
    disc_text({0x8003970C}, ",");
    disc_text({0x80039710}, " ");
    disc_text({0x80039714}, "\n%s");
    disc_text({0x80039718}, "");
    disc_text({0x8003971C}, " %s");
}

// --- The memory card -------------------------------------------------------------------------------------

void lay_card_steps() {
    constexpr u32 kFile = 0x8003AA5C, kNoCard = 0x8003AB18;
    disc_words(0x80038F5C, {kFile, kNoCard, kNoCard, kFile, 0x8003ABE0});
    disc_words(0x80038F74, {0x8003AEDC, 0x8003AEC4, 0x8003AEC4, 0x8003AEDC, 0x8003AE0C});
}

void lay_save() {
    constexpr u32 kSaveName = kNames + 64, kIcon = 0x80042EC4;
    disc_text({kSaveName}, "BASLUS-09931GOMMELS");
    disc_words(0x80042EBC, {kSaveName});
    // A lantern, in numbers of colours
    constexpr const char* kLantern[16] = {
        "......1111......", ".....1....1.....", ".....1....1.....", "....11111111....",
        "...1222222221...", "....13333331....", "...1334554331...", "...1345555431...",
        "...1345555431...", "...1345555431...", "...1334554331...", "....13333331....",
        "...1222222221...", "....11111111....", "......1..1......", "................"};
    for (u32 row = 0; row < 16; ++row) {
        u32 halves[2] = {};
        for (u32 x = 0; x < 16; ++x)
            if (const char dot = kLantern[row][x]; dot != '.') halves[x / 8] |= u32(dot - '0') << x % 8 * 4;
        disc_words(kIcon + 8 * row, {halves[0], halves[1]});
    }
}

// --- Loading a battle ----------------------------------------------------------------------------------------

void lay_loading_pictures() {
    constexpr Ptr<Ram<s16>> kPictures{0x80042E50};
    for (u32 level = 0; level < kAllLevels; ++level) kPictures[level] = kPictureOfGarden;
    kPictures[kTeaForSix] = kPictureOfTea;
    kPictures[kWideLawn] = kPictureOfLawn;
    kPictures[kWinterGarden] = kPictureOfWinter;
    disc_text({0x80039774}, "\\VORNGOMM.XA;1");  // where the battle's last seconds have their music
}

const DiscData data(kSys, {lay_players, lay_controller_message, lay_card_steps, lay_save, lay_loading_pictures});

}  // namespace
