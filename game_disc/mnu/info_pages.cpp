// MNU.BIN and ROT.BIN: how pages of information look, and which there are. No map has one, but all that the journey
// leads to.
#include "menus/info_page.h"

#include "game_disc/data.h"
#include "game_disc/files/journey/journey.h"

namespace {

void lay(const InfoPageData& pages) {
    // The text fades in a window's last 48 lines. They lie behind the page's picture, so all that is seen can be read.
    for (u32 i = 0; i < 2; ++i) (FIELD(pages.layout, windows) + i)->set(102, 40, 436, 136);
    pages.layout->lit_arrow.colour = 0x808080;
    pages.layout->lit_arrow.step = -0x101010;
    disc_text(FIELD(pages.names, music), "\\VORNGOMM.XA;1");
    disc_text(FIELD(pages.names, up_arrow), "up");
    disc_text(FIELD(pages.names, down_arrow), "down");
    disc_text(FIELD(pages.names, lit_up_arrow), "up lit");
    disc_text(FIELD(pages.names, lit_down_arrow), "down lit");
    disc_text(FIELD(pages.names, upper_button), "go on");
    disc_text(FIELD(pages.names, lower_button), "back");
}

void lay_pages_of_journey() {
    constexpr u8 kFirstMission = 1, kFirstPlace = 38, kPlacesBegin = 47;  // the kind tells the file
    lay(rot_info_pages);
    auto& kinds = rot_info_pages.layout->kinds;
    for (u8 i = 0; i < std::size(kMissions); ++i) kinds[kMissions[i].level] = kFirstMission + i;
    u8 kind = kFirstPlace;
    for (const u32 place : {0, 1, 7}) kinds[kPlacesBegin + place] = kind++;
}

const DiscData menus(kMnu, {[] { lay(menu_info_pages); }}), mission_screen(kRot, {lay_pages_of_journey});

}  // namespace
