// Button prompts that follow the device in use. The game's own are recognised by their texels, and the renderers draw
// those of an Xbox-style pad or the keyboard in their place. Main thread only.
#pragma once
#include "graphics/primitive.h"

void icons_build_atlas();  // at start-up, before there is a renderer

// Marks a drawing record whose texels are a known prompt.
void icons_match(DrawState&, u32 u, u32 v, u32 width, u32 height);
void icons_vram_changed();

// A texel of the prompt, drawn `width` by `height` texels large; 0 is transparent.
u16 icons_texel(s32 icon, s32 x, s32 y, s32 width, s32 height);

// All prompts, 10 columns by 2 rows, for a renderer's texture: blue in the low byte, colours multiplied by alpha.
const u32* icons_prompt_picture(u32& width, u32& height);  // null: the game's own prompts stay
