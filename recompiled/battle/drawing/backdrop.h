// What lies behind the world and in front of it: the sky, falling glyphs, a sign in the corner, bars at the edges.
#pragma once
#include "console/calls.h"

// What is behind the world: colours of the sky, or the glyphs that fall there in tutorials
struct BackdropGrid {
    Ram<u32> points[81];  // 9 rows of 9; colour, or age, x and y
};
static_assert(sizeof(BackdropGrid) == 324);

// The sign that blinks in the corner while no human plays
struct DemoSign {
    Ram<u32> colour;     // with the drawing command
    Ram<u32> texels[4];  // of the corners; the first two with clut and page
};
static_assert(sizeof(DemoSign) == 20);

// views that were drawn without a human player; the sign shows while bit 3 is set
inline constexpr Ptr<Ram<u32>> demo_blink{0x800BB3DC};
inline constexpr Ptr<DemoSign> demo_sign{0x800BDA2C};  // sign in the corner while no human plays
inline constexpr Ptr<BackdropGrid> backdrop{0x800BDBF4};
constexpr u32 kBackdropSlot = 1900;  // of the ordering table

// A colour between two, and `from` added to it once more, as in the game.
u32 eng_colour_lerp(u32 from, u32 to, s32 step, s32 steps);
// Fills the backdrop: colours of the sky by level / 4, or glyphs.
void eng_backdrop_grid_setup(u32 level_group);
// Moves and draws the falling glyphs of tutorials.
void eng_backdrop_glyphs_draw();
// Draws the sky where the view is open.
void eng_backdrop_gradient_draw();

// --- In front of the view --------------------------------------------------------------------------
// Draws the sign in the corner that blinks while no human plays.
void eng_demo_sign_draw();
// Finds the texture of that sign.
void eng_demo_sign_load(CpuState&);
// Draws a bar at the view's upper and lower edge.
void eng_draw_screen_bars(u32 colour, s16 height);
