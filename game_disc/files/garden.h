// What the garden table looks like in paintings: its wooden people, lanterns, clay and boards, by day and by night.
#pragma once
#include "game_disc/files/canvas.h"

// Someone of this height who stands on (x, y), in a coat of this colour.
void paint_peg(Canvas&, double x, double y, double height, u32 coat);
void paint_lantern(Canvas&, double x, double y, double size);
void paint_block(Canvas&, double x, double y, double size, u32 clay);  // (x, y): its lowest corner
void paint_popgun(Canvas&, double x, double y, double length);         // around (x, y)
void paint_board(Canvas&, const Shape& board, u32 dark = 0x5A3820, u32 light = 0xB07C48);
void paint_garden(Canvas&);  // the table at night
void paint_people(Canvas&);  // on it
