// ENG.BIN: the course of a match, its music, and the pictures of its display. One picture stands for all of them.
#include "eng/match/match.h"
#include "game_disc/data.h"

namespace {

constexpr std::string_view kPicture = "HUD";

void lay_states() {
    constexpr u32 kStart = 0x800A1FD4, kFrame = 0x800A2B98, kHeldFrame = 0x800A32C8, kEnd = 0x800A29F4;
    disc_words(match_states.address, {kStart, kFrame, kHeldFrame, kEnd});

    constexpr u32 kSceneryOfLevels = 0x80051AFC, kHasScenery = 0x800A26A8;
    for (u32 i = 0; i < 27; ++i) disc_words(kSceneryOfLevels + 4 * i, {kHasScenery});
}

void lay_music() {
    disc_text({0x80051AAC}, "\\SPECIAL.XA;1");
    disc_text({0x80051ABC}, "\\BATTLE.XA;1");
    disc_text({0x80051ACC}, "\\OTHER.XA;1");

    // The result's: by who has won, in two parts, and by language
    disc_text({0x80051B68}, "\\WON2");
    disc_text({0x80051B70}, "\\WON1");
    disc_text({0x80051B78}, "\\LOST2");
    disc_text({0x80051B80}, "\\LOST1");
    disc_text({0x80051B88}, "\\TEAM2");
    disc_text({0x80051B90}, "\\TEAM1");
    disc_text({0x80051B98}, "%s%s");
    disc_text({0x80051BA0}, ".XA;1");
    disc_text({0x80051BA8}, "B.XA;1");
    disc_text({0x80051BB4}, "C.XA;1");
    constexpr u32 kChannelOfKinds = 0x80051BC4;
    constexpr u32 kCases[] = {0x800A2E30, 0x800A2E38, 0x800A2E40, 0x800A2E48, 0x800A2E50, 0x800A2E58, 0x800A2E68};
    for (u32 kind = 0; kind < 43; ++kind) disc_words(kChannelOfKinds + 4 * kind, {kCases[kind % std::size(kCases)]});
}

void lay_display() {
    for (const u32 status_icon : {0x80051ADC, 0x80051AE4, 0x80051AF0}) disc_text({status_icon}, kPicture);
    for (const u32 marker : {0x80051A18, 0x80051A20}) disc_text({marker}, kPicture);
    for (const u32 team_row : {0x800511BC, 0x800511C8}) disc_text({team_row}, kPicture);
    constexpr u32 kTeamRowIcons = 0x800B9C1C;  // a cell for each status
    disc_values<s16>({kTeamRowIcons}, {0, 0, 16, 0, 32, 0, 48, 0, 0, 16, 16, 16, 32, 16});
    for (const u32 banner : {0x80051C70, 0x80051C78, 0x80051C7C, 0x80051C88, 0x80051C90, 0x80051C98, 0x80051CA4,
                             0x80051CAC})
        disc_text({banner}, kPicture);
    constexpr u32 kBanners = 0x80051CB4, kNone = 0x800A4394, kFindPictures = 0x800A3A08;
    disc_words(kBanners,
               {kNone, kFindPictures, 0x800A3AE0, 0x800A3B04, 0x800A3B30, 0x800A3B40, 0x800A3B50, 0x800A3B60});
}

const DiscData data(kEng, {lay_states, lay_music, lay_display});

}  // namespace
