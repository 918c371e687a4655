// SYS.BIN: names, and which sounds belong to what.
#include "game_disc/data.h"
#include "game_disc/files/numbers.h"
#include "game_disc/music.h"

namespace {

void lay_file_data() {
    disc_text({0x80038F90}, "gommels.dat");
    disc_text({0x80039680}, "files: %s\n");
    disc_text({0x80039690}, "no data file");
    disc_text({0x800396B0}, "another index");
}

void lay_screen_data() {
    disc_text({0x80039724}, "FONT%d");
    disc_text({0x80038F50}, "%s:");  // a heading
    disc_words(0x8003A8E0, {0x03E00008, 0x00001021});
}

void lay_game_sound_data() {
    constexpr u32 kMusicLengths = 0x800453CC, kSpeechSets = 0x80045444, kGroups = 0x8004535C;
    disc_text({0x800396C8}, "\\VORNGOMM.XA;1");
    // By class of shot
    disc_words(0x800396D8, {0x8003E21C, 0x8003E26C, 0x8003E22C, 0x8003E23C, 0x8003E24C, 0x8003E25C});
    disc_words(0x800396F0, {0x00010000, 0x00030002, 0x00050004, 0x00070006});  // kinds 36 to 43 sound like 0 to 7
    disc_words(0x80045358, {3});                                               // seconds of silence before chatter
    disc_words(0x800453B8, {0x00010000, 0x00030002, 0x00050004, 6});
    *Ptr<Ram<u16>>{0x8004543E} = 0x3FFF;  // main volume
    for (const MusicLengths lengths : {kBattleLengths, kGameLengths, kOtherLengths})
        for (u32 channel = 0; channel < kMusicChannels; ++channel)
            disc_words(kMusicLengths + 4 * (kMusicChannels * lengths + channel), {music_sectors(lengths, channel)});
    // Nobody chooses side 3 for a battle: side 8 has its voice.
    for (u32 i = 0; i < 12; ++i) *Ptr<Ram<u8>>{kSpeechSets + i} = i == 8 ? 3 : u8(i % 8);
    for (u32 i = 0; i < kAllWeapons; ++i) *Ptr<Ram<u8>>{kGroups + i} = i == kHose ? kHose : kPopgun;
}

// The pad's buttons for each of a unit's, in the three ready layouts: cross jumps, square fires and takes, circle gets
// on and off, triangle leads to the next figure, R1 aims. In the second one cross and square trade places. In the third
// R1 fires and takes, L1 aims and square calls.
void lay_button_layouts() {
    constexpr Ptr<Ram<u16>> kLayouts{0x80046A34};
    disc_values(kLayouts, {0x4000, 0x8000, 0x8000, 0x0800, 0x0001, 0x0400, 0x0100,  //
                           0x1000, 0x0200, 0x4000, 0x2000, 0x2000, 0x2000, 0x0400,  //
                           0x8000, 0x4000, 0x4000, 0x0800, 0x0001, 0x0400, 0x0100,  //
                           0x1000, 0x0200, 0x8000, 0x2000, 0x2000, 0x2000, 0x0400,  //
                           0x4000, 0x0800, 0x0800, 0x0400, 0x0001, 0x8000, 0x0100,  //
                           0x1000, 0x0200, 0x4000, 0x2000, 0x2000, 0x2000, 0x8000});
}

const DiscData data(kSys, {lay_file_data, lay_screen_data, lay_game_sound_data, lay_button_layouts});

}  // namespace
