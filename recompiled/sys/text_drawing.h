// Text in the current frame. Colours have red in the low byte; 0x808080 leaves a font's own.
//
// Beside line ends, a '_' and the letter behind it stand for something else than letters:
//     C D R        the rest of the line is centred on the screen, centred on x, or ends at x
//     x t o q S    buttons: cross, triangle, circle, square, start
//     0 to 9       the button of a player's action
//     c p          two small pictures
#pragma once
#include "sys/fonts.h"

// Rows above `top` and from `bottom` on are cut off. A text that shimmers has colours of its own, by place.
void sys_text_draw(Ptr<FontHandle>, s16 x, s16 y, Text, s16 top, s16 bottom, bool shimmers, u32 colour);
void sys_text_draw_outlined(Ptr<FontHandle>, s16 x, s16 y, Text, s16 top, s16 bottom, bool is_thick);  // shimmers

// One line of letters alone, which ends at the edge of the screen or of a view. They give where it ended.
s16 sys_text_draw_simple(Ptr<FontHandle>, s16 x, s16 y, Text, u32 colour);
struct ScreenView;
s16 sys_text_draw_ot(Ptr<FontHandle>, Ptr<ScreenView>, s16 x, s16 y, Text);  // into the ordering table's first slot
