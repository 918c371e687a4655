// Draws the ground sector by sector, and the walls at the map's edge.
#pragma once
#include "eng/ground/ground.h"
#include "eng/models/model.h"
#include "eng/views/view.h"

inline constexpr Ptr<TextureRef> wall_texture{0x800BDFD4};  // of the walls at the map's edge

// Draws the ground of all visible sectors.
void eng_terrain_draw(CpuState&, Ptr<ScreenView>, Ptr<Camera> camera);
