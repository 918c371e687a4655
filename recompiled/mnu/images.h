// The menus' pictures and where they lie in video memory.
#pragma once
#include "console/calls.h"

// A picture of the menus and where it lies in video memory
struct MenuImage {
    Ram<u16> clut;   // as primitives name it
    Ram<u16> page;   // as primitives name it, with the depth
    Ram<u16> depth;  // 0: 4 bits a pixel, 1: 8, 2: 16, 3: 24
    Ram<u16> u;      // column in the page, in pixels
    Ram<u16> v;      // row in the page
    Ram<u16> width;  // in pixels
    Ram<u16> height, unused;
    Ram<u32> tim;  // address of its TIM picture; may be freed after the upload
};
static_assert(sizeof(MenuImage) == 20);

// Where in video memory the next colour tables go
struct PaletteRows {
    Ram<u16> long_row;   // for 256 colours, at x 640; counts down from 511
    Ram<u16> short_row;  // for 16 colours, at x 1008; counts up from 256
};
static_assert(sizeof(PaletteRows) == 4);

// next ones for pictures, also of info pages of kinds 33 to 37
inline constexpr Ptr<PaletteRows> palette_rows{0x800CD3CC};
// [289] 0 to 34 by language, 35 to 56 file 387, 57 to 236 file 391, 238 to 245 by language, 246 on file 388, 288 for a
// while
inline constexpr Ptr<MenuImage> menu_images{0x800CDBC0};
inline constexpr Ptr<PaletteRows> saved_palette_rows{0x800CF268};  // pictures that are shown for a while use them again

// Brings a picture and its colours into video memory.
constexpr GameRoutine<void(CpuState&, u32 image, bool has_palette)> mnu_image_upload{0x800CADEC};
// Gives all rows for colour tables free.
constexpr GameRoutine<void()> mnu_palette_rows_reset{0x800CAFA8};
// Remembers the rows before pictures that are shown for a while.
constexpr GameRoutine<void()> mnu_palette_rows_save{0x800CAFC4};
// Goes back to the remembered rows: the next pictures use them again.
constexpr GameRoutine<void()> mnu_palette_rows_restore{0x800CAFE8};
// Loads the pictures that screens upload when they need them.
constexpr GameRoutine<void(CpuState&)> mnu_load_image_archives{0x800CB024};
// Loads a picture from a file of its own.
constexpr GameRoutine<void(CpuState&, s16 file, u32 image)> mnu_image_load_file{0x800CB16C};
// Loads the pictures that are always in video memory.
constexpr GameRoutine<void(CpuState&)> mnu_load_uploaded_images{0x800CB20C};
// Loads the lists of pictures for the toys choices.
constexpr GameRoutine<void(CpuState&)> mnu_load_map_data{0x800CB344};
