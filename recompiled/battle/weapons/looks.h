// What shots leave in the air: puffs that glow, beams, and animated sprites that go with an object. Nothing appears
// where there are too many effects.
#pragma once
#include "battle/effects/object_effects.h"
#include "battle/effects/particles.h"
#include "battle/effects/small_effects.h"
#include "battle/weapons/shot.h"

// The particles' kinds of motion that shots use
enum GlowMotion : u32 { kGlowFades = 4, kGlowRises = 6, kGlowSpreads = 8 };

inline Ptr<Particle> glow(Ptr<Point> place, GlowMotion motion, s32 size, u8 sprite, u32 colour, u32 fade) {
    const Ptr<Effect> element = eng_effect_alloc();
    return element ? eng_particle_construct(element, place, {}, motion, s16(size), sprite, colour, fade)
                   : Ptr<Particle>{};
}
// Fades evenly, in the colour's own hue
constexpr u32 even_fade(u32 colour, u32 mask = 0x3F3F3F) { return colour >> 2 & mask; }

inline void beam(Ptr<Point> from, Ptr<Point> to, u16 width, u16 kind, bool follows_start = false) {
    if (const Ptr<SmallEffect> effect = eng_small_effect_alloc())
        eng_beam_construct(effect, from, to, width, kind, follows_start);
}

struct Shine {
    u8 first_sprite, last_sprite, period;
    u32 colour;
    s16 size;
};
// It lasts as long as its object.
inline Ptr<AnimatedSprite> shine_on(CpuState& cpu, Ptr<WorldObject> object, const Shine& look) {
    const Ptr<Effect> element = eng_effect_alloc();
    if (!element) return {};
    return eng_animated_sprite_construct(cpu, element, object, look.first_sprite, look.colour, look.size, 1, -1,
                                         look.last_sprite, look.period, false, {});
}
