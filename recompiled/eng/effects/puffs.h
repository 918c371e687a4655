// Puffs of smoke and glowing lights.
#pragma once
#include "eng/effects/effects.h"
#include "eng/objects/world_object.h"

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
    Ram<Ptr<GlowProfile>> profile;  // the growing one makes it grow as well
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

inline constexpr Ptr<VirtualSlot> puff_vtable{0x80051528};         // [5]
inline constexpr Ptr<VirtualSlot> glow_vtable{0x80051550};         // [5]
inline constexpr Ptr<VirtualSlot> object_puff_vtable{0x80051768};  // [5]
inline constexpr Ptr<VirtualSlot> rising_puff_vtable{0x80051808};  // [5] only the destructor stores it

// Makes a puff that rises and fades. Negative blending: opaque.
constexpr GameRoutine<Ptr<Puff>(Ptr<Effect> element, Ptr<Point> position, s8 blending, Ptr<PuffProfile> profile)>
    eng_effect_class1_construct{0x80083908};
// Makes a glow, dark at first.
constexpr GameRoutine<Ptr<Glow>(Ptr<Effect> element, Ptr<Point> position, s16 size, u8 sprite,
                                Ptr<GlowProfile> profile)>
    eng_effect_class2_construct{0x80083AF0};
// Makes a puff that drifts off an object to one of four sides.
constexpr GameRoutine<Ptr<ObjectPuff>(Ptr<Effect> element, Ptr<WorldObject> object, s32 side, u16 growth)>
    eng_effect_class8_construct{0x8008AC3C};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a puff; flag 1 frees it.
constexpr GameRoutine<void(Ptr<Puff> puff, u32 flags)> eng_effect_class1_destruct{0x800839F0};
// A puff rises, grows and fades. False: it has ended.
constexpr GameRoutine<bool(Ptr<Puff> puff)> eng_effect_class1_step{0x80083A44};
// Destroys a glow; flag 1 frees it.
constexpr GameRoutine<void(Ptr<Glow> glow, u32 flags)> eng_effect_class2_destruct{0x80083B70};
// A glow lights up and fades. False: it has ended.
constexpr GameRoutine<bool(Ptr<Glow> glow)> eng_effect_class2_step{0x80083BC4};
// Destroys a puff of an object; flag 1 frees it.
constexpr GameRoutine<void(Ptr<ObjectPuff> puff, u32 flags)> eng_effect_class8_destruct{0x8008AD80};
// An object's puff grows, drifts and shrinks. False: it has ended.
constexpr GameRoutine<bool(Ptr<ObjectPuff> puff)> eng_effect_class8_step{0x8008ADD4};
// Destroys a puff that rises over an object; flag 1 frees it.
constexpr GameRoutine<void(Ptr<RisingPuff> puff, u32 flags)> eng_effect_class12_destruct{0x8008BCBC};
// A puff rises over an object and fades. False: it has ended.
constexpr GameRoutine<bool(Ptr<RisingPuff> puff)> eng_effect_class12_step{0x8008BD10};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<GlowProfile> glow_profiles{0x800BA3D8};  // [3] the third is a growing one, known by its address
inline constexpr Ptr<PuffProfile> puff_profiles{0x800BA418};  // [10]
