// The pictures of the sample game: drawn here, as text and by rule.
#pragma once
#include "sample/game/assets.h"

void paint_garden(Pack& pack);
void paint_sheet(Pack& pack);  // the small pictures, all colours, and the memory card's icon
