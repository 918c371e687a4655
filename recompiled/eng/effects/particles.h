// Pieces that fly, fall and fade: particles, chunks and flakes.
#pragma once
#include "eng/effects/effects.h"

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

inline constexpr Ptr<VirtualSlot> falling_chunk_vtable{0x800515B0};  // [5]
inline constexpr Ptr<VirtualSlot> falling_flake_vtable{0x800515D8};  // [5]
inline constexpr Ptr<VirtualSlot> particle_vtable{0x80051600};       // [5]

// Makes a particle; the kind chooses its motion. Null element: nothing.
constexpr GameRoutine<Ptr<Particle>(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> velocity, u32 kind,
                                    s16 size, u8 sprite, u32 colour, u32 fade)>
    eng_effect_construct{0x80083C88};

// --- Chunks and flakes -----------------------------------------------------------------------------
// Makes a flake that drifts with the push.
constexpr GameRoutine<Ptr<FallingFlake>(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> push, s16 size)>
    eng_effect_class5_construct{0x80084740};
// Makes a tumbling chunk.
constexpr GameRoutine<Ptr<FallingChunk>(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> velocity, s16 size)>
    eng_effect_class4_construct{0x8008497C};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a particle; flag 1 frees it.
constexpr GameRoutine<void(Ptr<Particle> particle, u32 flags)> eng_effect_class6_destruct{0x80084590};
// A particle flies, falls and fades. False: it has ended.
constexpr GameRoutine<bool(Ptr<Particle> particle)> eng_effect_class6_step{0x800845E4};
// Destroys a flake; flag 1 frees it.
constexpr GameRoutine<void(Ptr<FallingFlake> flake, u32 flags)> eng_effect_class5_destruct{0x800846EC};
// A flake sways down. False: it is on the ground.
constexpr GameRoutine<bool(Ptr<FallingFlake> flake)> eng_effect_class5_step{0x80084864};
// Destroys a chunk; flag 1 frees it.
constexpr GameRoutine<void(Ptr<FallingChunk> chunk, u32 flags)> eng_effect_class4_destruct{0x80084928};
// A chunk tumbles, lands and shrinks. False: it has ended.
constexpr GameRoutine<bool(Ptr<FallingChunk> chunk)> eng_effect_class4_step{0x80084A68};

// --- Its own data ----------------------------------------------------------------------------------
// [14] by particle kind, code addresses in eng_effect_construct
inline constexpr Ptr<Ram<u32>> particle_cases{0x80051578};
