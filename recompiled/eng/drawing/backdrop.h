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

// view builds without a human player; bit 3 shows the corner overlay
inline constexpr Ptr<Ram<u32>> demo_blink{0x800BB3DC};
inline constexpr Ptr<DemoSign> demo_sign{0x800BDA2C};  // sign in the corner while no human plays
inline constexpr Ptr<BackdropGrid> backdrop{0x800BDBF4};

// A colour between two, and `from` added to it once more, as in the game.
constexpr GameRoutine<u32(u32 from, u32 to, s32 step, s32 steps)> eng_colour_lerp{0x80094A24};
// Fills the backdrop: colours of the sky by level / 4, or glyphs.
constexpr GameRoutine<void(u32 level_group)> eng_backdrop_grid_setup{0x80094AF4};
// Moves and draws the falling glyphs of tutorials.
constexpr GameRoutine<void()> eng_backdrop_glyphs_draw{0x80094CC0};
// Draws the sky where the view is open.
constexpr GameRoutine<void()> eng_backdrop_gradient_draw{0x80094EBC};

// --- In front of the view --------------------------------------------------------------------------
// Draws the sign in the corner that blinks while no human plays.
constexpr GameRoutine<void()> eng_draw_corner_overlay{0x8008D17C};
// Finds the texture of that sign.
constexpr GameRoutine<void(CpuState&)> eng_corner_overlay_load{0x8008D240};
// Draws a bar at the view's upper and lower edge.
constexpr GameRoutine<void(u32 colour, s16 height)> eng_draw_screen_bars{0x8009A8FC};

// --- Called by address alone -----------------------------------------------------------------------
constexpr GameRoutine<u32(u32, u32 value)> eng_return_arg1{0x8009A8F4};  // Gives its second argument.

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text demo_sign_name{0x80051858};  // name of a texture
