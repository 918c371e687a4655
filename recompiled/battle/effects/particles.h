// Pieces that fly, fall and fade: particles, chunks and flakes.
#pragma once
#include "battle/effects/effects.h"
#include "console/image_tables.h"

// Tumbles to the ground, lies there and shrinks
struct FallingChunk : Effect {
    ShortVector velocity;   // world units a frame
    Ram<s16> spin;          // -31 to 32; rotation gains 8 times that
    Ram<u32> has_landed;    // from then on it only shrinks
    Ram<s32> height_limit;  // below it the ground is looked at
};
static_assert(offsetof(FallingChunk, velocity) == 32 && sizeof(FallingChunk) == 48);

// Sways down and ends on the ground
struct FallingFlake : Effect {
    Point velocity;   // world units a frame
    Ram<u32> phase;   // of its swaying, one more each frame
    Ram<s32> ground;  // height of the ground under its start
};
static_assert(offsetof(FallingFlake, velocity) == 32 && sizeof(FallingFlake) == 48);

// The common effect: flies, falls and fades
struct Particle : Effect {
    Point velocity;         // world units a frame
    Ram<u32> fade;          // taken off the colour in a frame
    Ram<u16> age;           // in frames
    Ram<s16> acceleration;  // downwards
    Ram<u16> lifetime;      // frames
    Ram<u16> fade_start;    // age after which it fades
    Ram<u32> kind;          // 0 to 13; 10 and 12 change their sprite
};
static_assert(offsetof(Particle, velocity) == 32 && sizeof(Particle) == 56);

constexpr u8 kFirstFlameSprite = 33, kLastFlameSprite = 40;  // of an animation

inline constexpr auto falling_chunk_vtable = method_table<kEng, 0x800515B0, 5>;
inline constexpr auto falling_flake_vtable = method_table<kEng, 0x800515D8, 5>;
inline constexpr auto particle_vtable = method_table<kEng, 0x80051600, 5>;

// Makes a particle; the kind chooses its motion. Null element: nothing.
Ptr<Particle> eng_particle_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> velocity, u32 kind,
                                     s16 size, u8 sprite, u32 colour, u32 fade);

// --- Chunks and flakes -----------------------------------------------------------------------------
// Makes a flake that drifts with the push.
Ptr<FallingFlake> eng_falling_flake_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> push,
                                              s16 size);
// Makes a tumbling chunk.
Ptr<FallingChunk> eng_falling_chunk_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> velocity,
                                              s16 size);
