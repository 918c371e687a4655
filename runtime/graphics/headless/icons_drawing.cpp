#include "graphics/icons_atlas.h"

std::optional<IconAtlas> icons_draw_atlas() { return std::nullopt; }
