// What the missions of the journey look like in paintings: small ones on their pages, large ones while they load.
#pragma once
#include "game_disc/files/canvas.h"
#include "game_disc/files/journey/journey.h"

// Who and what a mission is about, around x and standing on y. Figures are as high as `size`.
void paint_mission(Canvas&, JourneyLevel, double x, double y, double size);

void paint_teapot(Canvas&, double x, double y, double size);  // stands on (x, y)
void paint_kitchen(Canvas&);                                  // the shelf at night
void paint_living_room(Canvas&);
void paint_card_table(Canvas&);  // under the lamp
void paint_box(Canvas&);         // that the pegs stand in by day
void paint_toy_box(Canvas&);     // of the king
