// ENG.BIN: the course of a match, its music, and the pictures of its display.
#include "battle/match/match.h"
#include "game_disc/data.h"

namespace {

void lay_states() {
    constexpr u32 kStart = 0x800A1FD4, kFrame = 0x800A2B98, kHeldFrame = 0x800A32C8, kEnd = 0x800A29F4;
    disc_words(match_states.address, {kStart, kFrame, kHeldFrame, kEnd});

    constexpr u32 kHousesOfLevels = 0x80051AFC, kStand = 0x800A26B0;  // in others they are ruins from the start
    for (u32 i = 0; i < 27; ++i) disc_words(kHousesOfLevels + 4 * i, {kStand});
}

void lay_music() {
    constexpr u32 kSpecialMusic = 0x80051AAC, kMusic = 0x80051ABC, kOtherMusic = 0x80051ACC;
    for (const u32 name : {kSpecialMusic, kMusic, kOtherMusic}) disc_text({name}, "\\VORNGOMM.XA;1");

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
    for (const u32 status_icon : {0x80051ADC, 0x80051AE4, 0x80051AF0}) disc_text({status_icon}, "FLAG");
    for (const u32 marker : {0x80051A18, 0x80051A20}) disc_text({marker}, "AIM");
    constexpr u32 kMemberIcons = 0x800511BC, kMember = 0x800511C8;
    disc_text({kMemberIcons}, "HUD");
    disc_text({kMember}, "MEMBER");
    constexpr u32 kTeamRowIcons = 0x800B9C1C;  // a cell for each status
    disc_values<s16>({kTeamRowIcons}, {0, 0, 16, 0, 32, 0, 48, 0, 0, 16, 16, 16, 32, 16});

    // At the start two, then how it ended
    disc_text({0x80051C70}, "READY");
    disc_text({0x80051C78}, "GO");
    disc_text({0x80051C90}, "WON");
    disc_text({0x80051C98}, "LOST");
    disc_text({0x80051CA4}, "LATE");
    disc_text({0x80051CAC}, "TIE");
    constexpr u32 kBanners = 0x80051CB4, kNone = 0x800A4394, kFindPictures = 0x800A3A08;
    disc_words(kBanners,
               {kNone, kFindPictures, 0x800A3AE0, 0x800A3B04, 0x800A3B30, 0x800A3B40, 0x800A3B50, 0x800A3B60});
}

void lay_pause_menu() {
    constexpr u32 kPages = 0x80051E80, kItems = 0x80051EA8, kVolumeColours = 0x80051EC0;
    disc_words(kPages, {0x800ACA0C, 0x800ACCFC, 0x800ACE4C, 0x800AD09C, 0x800AD204, 0x800AD3C4, 0x800AD798, 0x800AD658,
                        0x800ADA54, 0x800ADBC0});
    disc_words(kItems, {0x800ACC0C, 0x800ACC44, 0x800ACC5C, 0x800ACC98, 0x800ACCB0, 0x800ACCD8});
    disc_words(kVolumeColours, {0x208020, 0x20A040, 0x20C0A0, 0x20A0E0, 0x2060E0, 0x2020E0});

    constexpr Ptr<Ram<s16>> kBoxes{0x800BC250};  // x, y, width and height; 0: centred
    disc_values(kBoxes, {0, 0, 260, 88, 0, 0, 400, 64, 0, 0, 320, 56, 0, 180, 400, 28, 0, 0, 260, 52,
                         0, 0, 380, 50, 0, 0, 320, 80, 0, 0, 400, 28, 0, 0,   260, 52, 0, 0, 400, 76});
}

// Up, right, down and left are E to H, the four signs M to P. The newest letter comes first.
void lay_codes() {
    constexpr std::pair<u32, std::string_view> kCodes[] = {
        {0x80051DA8, "EEEEMME"}, {0x80051DB0, "EFGHMME"}, {0x80051DB8, "EFGHMMF"}, {0x80051DDC, "FFGGOOM"},
        {0x80051DE4, "FFGGOON"}, {0x80051DEC, "GEGEPPM"}, {0x80051DF4, "GEGEPPN"}, {0x80051DFC, "GEGEPPO"},
        {0x80051E04, "HFHFNNM"}, {0x80051E10, "HHHHOOM"}, {0x80051E18, "HFHFNNO"}, {0x80051E20, "HFHFNNP"},
        {0x80051E28, "EGEGMMN"}, {0x80051E30, "EGEGMMO"}, {0x80051E38, "MNOPEEM"}, {0x80051E40, "MNOPEEN"},
        {0x80051E48, "MNOPEEO"}, {0x80051E50, "MNOPEEP"}, {0x80051E58, "PONMFFM"}, {0x80051E60, "PONMFFN"},
        {0x80051E68, "PONMFFO"}, {0x80051E70, "PONMFFP"}};
    for (const auto& [place, code] : kCodes) disc_text({place}, code);
    disc_text({0x80051DC0}, "Half of it is open");
}

const DiscData data(kEng, {lay_states, lay_music, lay_display, lay_pause_menu, lay_codes});

}  // namespace
