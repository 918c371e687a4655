// Pictures that replace the game's textures: from a texture pack or a custom level. The levels' room sets these calls;
// until then there are none.
#pragma once
#include "host/types.h"

#include <vector>

struct TexturePicture {
    u32 width, height;
    std::vector<u32> pixels;  // RGBA, red in the low byte
};

inline bool (*texpack_any)() = [] { return false; };  // pictures to show, or a folder that wants the game's own
inline const TexturePicture* (*texpack_find)(u64 key) = [](u64) -> const TexturePicture* { return nullptr; };
inline void (*texpack_dump)(u64 key, const u32* texels, u32 width, u32 height) = [](u64, const u32*, u32, u32) {};
inline u32 (*texpack_generation)() = [] { return 0u; };  // changes with the set of pictures
