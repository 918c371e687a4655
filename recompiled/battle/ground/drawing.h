// Draws the ground sector by sector, and the walls at the map's edge.
#pragma once
#include "battle/ground/ground.h"
#include "battle/models/model.h"
#include "battle/views/view.h"

inline constexpr Ptr<TextureRef> wall_texture{0x800BDFD4};  // of the walls at the map's edge

// Draws the ground of all visible sectors.
void eng_ground_draw(CpuState&, Ptr<ScreenView>, Ptr<Camera> camera);
