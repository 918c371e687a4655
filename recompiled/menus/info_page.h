// A page of text with a picture. The menus and the mission screen both have this code, each with its own data.
#pragma once
#include "menus/drawing.h"
#include "menus/images.h"
#include "sdk/drawing/gpu_library.h"

struct FontHandle;

// The info page that is shown
struct InfoPage {
    MenuImage pictures[8];     // 1: its own, 2 to 7: of all pages, 0: none
    Ram<Text> text;            // in the heap while the page is shown
    Ram<s16> scroll;           // in pixels
    PaletteRows palette_rows;  // for its pictures
    Ram<u16> unused;
    Ram<Ptr<FontHandle>> prompt_font;  // of the lines beside the buttons
    Ram<Ptr<FontHandle>> text_font;
    Ram<u32> kind;  // added to the number of its file; 33 to 37: from the menus
};
static_assert(sizeof(InfoPage) == 184);

// How info pages look, from the disc
struct InfoPageLayout {
    GpuRect windows[2];       // of the text: for kinds up to 37, and for others
    PulsingColour lit_arrow;  // of the arrow whose button is held
    Ram<u8> kinds[55];        // by page number; 0: there is no page
    Ram<u8> unused;
};
static_assert(sizeof(InfoPageLayout) == 80);

// Names of what all info pages use, from the disc
struct InfoPageNames {
    Ram<u8> music[16];           // file with the voice and the music
    Ram<u8> up_arrow[12];        // picture 2
    Ram<u8> down_arrow[12];      // picture 3
    Ram<u8> lit_up_arrow[16];    // picture 4
    Ram<u8> lit_down_arrow[16];  // picture 5
    Ram<u8> upper_button[12];    // picture 6
    Ram<u8> lower_button[16];    // picture 7
};
static_assert(sizeof(InfoPageNames) == 100);

// What the info pages of an image work with.
struct InfoPageData {
    Ptr<InfoPage> page;
    Ptr<InfoPageLayout> layout;
    Ptr<InfoPageNames> names;
};
inline constexpr InfoPageData menu_info_pages{{0x800CD468}, {0x800CD10C}, {0x800C1D50}};
inline constexpr InfoPageData rot_info_pages{{0x800CD9D4}, {0x800CD514}, {0x800C1F48}};

enum PageAnswer : u32 { kPageStays, kPageBack, kPageGoOn };
// Shows the page of a map or a location until the player answers. One without a page gives kPageGoOn, and a number
// that none has kPageStays.
u32 mnu_info_page_show(CpuState&, u16 page);
