// Draws pictures that face the camera, shadows on the ground, and shots as streaks of light.
#pragma once
#include "battle/weapons/shot.h"

#include <optional>

struct Effect;

// Textures that are looked up by number
enum SpriteTexture : u16 { kSpotTexture = 3, kLampTexture = 4 };
constexpr s32 kOpaque = -1;  // blending, else a Blending

// Draws an effect's picture, rotated if it says so.
void eng_effect_draw_sprite(Ptr<Effect> effect);
// Where that is: its middle, and half its width. None: too near or too far.
struct EffectPlace {
    s32 x, y, size;
    u32 depth;
};
std::optional<EffectPlace> effect_place(const Effect& effect);
constexpr s32 flattened(s32 height) { return height * 43200 >> 16; }  // the screen's dots are higher than wide

// Draws the shadow on the ground under a point; a faint one from any height.
void eng_draw_shadow(CpuState&, Ptr<ShortVector> position, s32 size, bool is_faint);
// The same, paler close to the ground: for map objects.
void eng_draw_map_object_shadow(CpuState&, Ptr<ShortVector> position, s32 size);
// Draws a texture on the screen, twice as wide as high.
void eng_draw_screen_sprite(s16 x, s16 y, u32 half_width, u16 texture, s32 blending, u32 colour);
// Draws a texture in the world, facing the camera.
void eng_draw_billboard(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour);
void draw_billboard(const Vector& position, s32 size, u16 texture, s32 blending, u32 colour);
// The same half as high, hanging from the point.
void eng_draw_flat_billboard(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour);

// --- Shots -----------------------------------------------------------------------------------------
// Draws a shot as a streak of light.
void eng_draw_streak(Ptr<ShortVector> position, Ptr<ShortVector> direction, u16 kind);
