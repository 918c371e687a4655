// Models as paintings show them: lit from the upper left, and turned a little to the right.
#pragma once
#include "game_disc/files/canvas.h"
#include "game_disc/files/model.h"
#include "game_disc/files/picture.h"

struct PortraitView {
    double x, y, scale;  // where the model's own place is in the painting, and how large 100 of its units are
    double turn = 25;    // in degrees
};
// All of its nodes show one picture, with its first colour table.
void paint_portrait(Canvas&, const ModelMaker&, const Picture&, const PortraitView&);

std::vector<u8> portrait_icon(const ModelMaker& figure, const Picture&);  // without its legs
