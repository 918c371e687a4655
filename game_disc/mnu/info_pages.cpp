// MNU.BIN and ROT.BIN: how pages of information look. No map and no location has one, so nothing waits for a reader.
#include "menus/info_page.h"

#include "game_disc/data.h"

namespace {

void lay(const InfoPageData& pages) {
    for (u32 i = 0; i < 2; ++i) (FIELD(pages.layout, windows) + i)->set(128, 32, 448, 160);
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

const DiscData menus(kMnu, {[] { lay(menu_info_pages); }}), mission_screen(kRot, {[] { lay(rot_info_pages); }});

}  // namespace
