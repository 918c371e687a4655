// Button prompts that follow the device in use: the game's own are recognised by their texels, and the renderers draw
// others in their place. Not built yet: no prompt is recognised.
#pragma once
#include "graphics/primitive.h"

inline void icons_match(DrawState& state, u32 /*u*/, u32 /*v*/, u32 /*width*/, u32 /*height*/) { state.icon = -1; }
inline u16 icons_texel(s32 /*icon*/, s32 /*x*/, s32 /*y*/, s32 /*width*/, s32 /*height*/) { return 0; }
inline void icons_vram_changed() {}

// All prompts, 10 columns by 2 rows, for a renderer's texture: blue in the low byte, colours multiplied by alpha.
inline const u32* icons_prompt_picture(u32& width, u32& height) {  // null: the game's own prompts stay
    width = height = 0;
    return nullptr;
}
