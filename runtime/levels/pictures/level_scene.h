// A level in perspective, as the game's own loading pictures show theirs.
#pragma once
#include "levels/pictures/pictures.h"

LevelPicture builder_draw_view(std::span<const u8> level, const LoadingCamera& camera);  // Fail
