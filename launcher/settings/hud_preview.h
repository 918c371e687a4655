// What the new HUD looks like: health above ammo, and the timer, over a bit of lawn.
#pragma once
#include "launcher/widgets/drawing.h"

const UiImage& launcher_hud_preview();
