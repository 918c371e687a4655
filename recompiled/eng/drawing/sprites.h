// Draws pictures that face the camera, shadows on the ground, and shots as streaks of light.
#pragma once
#include "game/weapons/shot.h"

struct Effect;

// Draws an effect's picture, rotated if it says so.
constexpr GameRoutine<void(Ptr<Effect> effect)> eng_draw_effect_sprites{0x8008C2B8};
// Draws the shadow on the ground under a point; a faint one from any height.
constexpr GameRoutine<void(CpuState&, Ptr<ShortVector> position, s32 size, bool is_faint)> eng_draw_ground_sprite{
    0x8008C820};
// The same, paler close to the ground: for map objects.
constexpr GameRoutine<void(CpuState&, Ptr<ShortVector> position, s32 size)> eng_draw_ground_sprite_b{0x8008C8E4};
// Draws a texture on the screen, twice as wide as high; blending -1: none.
constexpr GameRoutine<void(s16 x, s16 y, u32 half_width, u16 texture, s32 blending, u32 colour)> eng_draw_screen_sprite{
    0x8008C9A8};
// Draws a texture in the world, facing the camera.
constexpr GameRoutine<void(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour)>
    eng_draw_billboard{0x8008CBE8};
// The same half as high, hanging from the point.
constexpr GameRoutine<void(Ptr<ShortVector> position, s32 size, u16 texture, s32 blending, u32 colour)>
    eng_draw_flat_billboard{0x8008CEBC};

// --- Shots -----------------------------------------------------------------------------------------
// Draws a shot as a streak of light.
constexpr GameRoutine<void(Ptr<ShortVector> position, Ptr<ShortVector> direction, u16 kind)> eng_draw_streak{
    0x80097CA0};
// Draws a line in front of everything; it fades to black.
constexpr GameRoutine<void(Ptr<ShortVector> from, Ptr<ShortVector> to, u32 colour)> eng_draw_line_3d{0x80099D1C};

// --- Called by address alone -----------------------------------------------------------------------
// Draws the shots of a sector.
constexpr GameRoutine<u32(CpuState&, Ptr<Shot> first, u32 changed)> eng_draw_streak_objects{0x80098088};
