// Draws rings, ripples, beams and debris.
#pragma once
#include "main/geometry.h"

struct Beam;
struct Debris;
struct Ripple;
struct SmallEffect;

// A triangle of a piece of Debris
struct DebrisFace {
    Ram<u8> corners[3];  // 0 to 5; the first three are black
    Ram<u8> unused;
};
static_assert(sizeof(DebrisFace) == 4);

inline constexpr Ptr<Ram<u32>> blast_inner_colours{0x800BA508};  // [8] 0x00bbggrr by age
inline constexpr Ptr<Ram<u32>> blast_outer_colours{0x800BA528};  // [8] 0x00bbggrr by age
inline constexpr Ptr<Ram<u32>> flash_beam_colours{0x800BA548};   // [4] of ages 1 to 4
inline constexpr Ptr<Ram<u32>> pulse_inner_colours{0x800BA558};  // [9] by point of a beam of kind 4
inline constexpr Ptr<Ram<u32>> pulse_outer_colours{0x800BA57C};  // [9] by point of a beam of kind 4
inline constexpr Ptr<Ram<u32>> lightning_colours{0x800BA5A0};    // [5] by age of a beam of kind 2

// Draws a ring around a point of the screen.
constexpr GameRoutine<void(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32, u32 blending,
                           s32 x, s32 y)>
    eng_screen_ring_draw{0x800887D8};

// --- Called by address alone -----------------------------------------------------------------------
// Draws a ring, dome or shock wave.
constexpr GameRoutine<void(Ptr<SmallEffect> effect)> eng_small_effect_draw{0x80086424};
// Draws a ripple.
constexpr GameRoutine<void(Ptr<Ripple> ripple)> eng_small_effect_b_draw{0x80086C2C};
// Draws a beam, lightning or wave, segment by segment.
constexpr GameRoutine<void(CpuState&, Ptr<Beam> beam)> eng_small_effect_c_draw{0x80086D40};
// Draws a tumbling piece with its glowing trail.
constexpr GameRoutine<void(CpuState&, Ptr<Debris> debris)> eng_small_effect_d_draw{0x80087FD0};

// --- Its own data ----------------------------------------------------------------------------------
// [9] by beam kind, code addresses in eng_small_effect_c_draw
inline constexpr Ptr<Ram<u32>> beam_colour_cases{0x80051650};
inline constexpr Ptr<DebrisFace> debris_faces{0x80051674};  // [8]
