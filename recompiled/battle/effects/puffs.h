// Puffs of smoke and glowing lights.
#pragma once
#include "battle/effects/effects.h"
#include "battle/objects/world_object.h"
#include "console/image_tables.h"

// How a Glow lights up and fades
struct GlowProfile {
    Ram<u32> brightens_until;  // age
    Ram<u32> lifetime;         // frames
    Ram<u32> brightening;      // added to the colour in a frame
    Ram<u32> fade;             // taken off the colour in a frame
};
static_assert(sizeof(GlowProfile) == 16);

// Lights up and fades by a GlowProfile
struct Glow : Effect {
    Ram<u16> age;  // in frames
    Ram<u16> unused;
    Ram<Ptr<GlowProfile>> profile;  // read in every step
};
static_assert(offsetof(Glow, age) == 32 && sizeof(Glow) == 40);

// Puff that drifts off an object, grows and shrinks
struct ObjectPuff : Effect {
    Ram<u16> age;                  // in frames
    Ram<s16> next_shift_x;         // of the picture, in the next frame
    Ram<s16> rise;                 // its y relative to the object
    Ram<s16> drift_x;              // change of next_shift_x in a frame
    Ram<s16> drift_y;              // change of rise in a frame
    Ram<u16> growth;               // in a frame
    Ram<Ptr<WorldObject>> object;  // that it follows
};
static_assert(offsetof(ObjectPuff, age) == 32 && sizeof(ObjectPuff) == 48);

// How a Puff grows and fades
struct PuffProfile {
    Ram<u32> size;    // at the start; a Puff takes the low half
    Ram<u32> colour;  // at the start
    Ram<u16> rise;    // in a frame
    Ram<u16> unused;
    Ram<s32> last_size;  // it grows or shrinks to this
    Ram<s32> growth;     // in a frame, negative: shrinks
    Ram<u32> fade;       // taken off the colour in a frame
};
static_assert(sizeof(PuffProfile) == 24);

// Rises, grows and fades by a PuffProfile
struct Puff : Effect {
    Ram<u16> age;  // in frames
    Ram<u16> unused;
    Ram<Ptr<PuffProfile>> profile;  // read in every step
};
static_assert(offsetof(Puff, age) == 32 && sizeof(Puff) == 40);

// Puff that rises over an object
struct RisingPuff : Effect {
    Ram<u16> age;  // in frames
    Ram<u16> unused;
    Ram<Ptr<PuffProfile>> profile;  // read in every step
    Ram<Ptr<WorldObject>> object;   // that it follows
    Point offset;                   // from the object
};
static_assert(offsetof(RisingPuff, age) == 32 && sizeof(RisingPuff) == 52);

inline constexpr auto puff_vtable = method_table<kEng, 0x80051528, 5>;
inline constexpr auto glow_vtable = method_table<kEng, 0x80051550, 5>;
inline constexpr auto object_puff_vtable = method_table<kEng, 0x80051768, 5>;
inline constexpr auto rising_puff_vtable = method_table<kEng, 0x80051808, 5>;  // only the destructor stores it

constexpr u32 kGrowingGlow = 2;                               // it has this profile
inline constexpr Ptr<GlowProfile> glow_profiles{0x800BA3D8};  // [3]
inline constexpr Ptr<PuffProfile> puff_profiles{0x800BA418};  // [10]

// Makes a puff that rises and fades. Negative blending: opaque.
Ptr<Puff> eng_puff_construct(Ptr<Effect> element, Ptr<Point> position, s8 blending, Ptr<PuffProfile> profile);
// Makes a glow, dark at first.
Ptr<Glow> eng_glow_construct(Ptr<Effect> element, Ptr<Point> position, s16 size, u8 sprite, Ptr<GlowProfile> profile);
// Makes a puff that drifts off an object to one of four sides.
Ptr<ObjectPuff> eng_object_puff_construct(Ptr<Effect> element, Ptr<WorldObject> object, s32 side, u16 growth);
