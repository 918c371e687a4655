// The pictures of the sample game: drawn here, as text and by rule.
#pragma once
#include "sample/game/assets.h"

void paint(Pack& pack);
