// Effects that follow an object: sparks and animated sprites.
#pragma once
#include "eng/effects/effects.h"
#include "eng/objects/world_object.h"

// Runs through a row of textures, free or on an object
struct AnimatedSprite : Effect {
    Ram<Ptr<WorldObject>> object;  // that it follows; 0 none
    Point offset;                  // from the object
    Ram<u16> first_sprite;         // texture number
    Ram<u16> last_sprite;          // texture number
    Ram<u16> period;               // frames that each is shown
    Ram<u16> timer;                // frames since the last change
    Ram<s16> lifetime;             // frames; 0 or less: none
    Ram<u16> age;                  // in frames
};
static_assert(offsetof(AnimatedSprite, object) == 32 && sizeof(AnimatedSprite) == 56);

// Spark at an object, or one that circles it
struct ObjectSpark : Effect {
    Ram<u16> age;                  // in frames
    Ram<u16> angle;                // around the shape
    Ram<s16> distance;             // from the shape's centre
    Ram<s16> height;               // relative to the shape's top
    Ram<Ptr<WorldObject>> object;  // that it follows; a unit: +780 is read
};
static_assert(offsetof(ObjectSpark, age) == 32 && sizeof(ObjectSpark) == 44);

inline constexpr Ptr<VirtualSlot> circling_spark_vtable{0x80051790};   // [5]
inline constexpr Ptr<VirtualSlot> object_spark_vtable{0x800517B8};     // [5]
inline constexpr Ptr<VirtualSlot> animated_sprite_vtable{0x80051830};  // [5]

// Destroys a spark; flag 1 frees it.
constexpr GameRoutine<void(Ptr<ObjectSpark> spark, u32 flags)> eng_effect_class10_destruct{0x8008AEB4};
// Makes a spark somewhere around an object's shape.
constexpr GameRoutine<Ptr<ObjectSpark>(Ptr<Effect> element, Ptr<WorldObject> object)> eng_effect_class10_construct{
    0x8008AF0C};
// A spark follows its object, grows and shrinks. False: it has ended.
constexpr GameRoutine<bool(Ptr<ObjectSpark> spark)> eng_effect_class10_step{0x8008B248};
// Makes a spark that circles an object.
constexpr GameRoutine<Ptr<ObjectSpark>(Ptr<Effect> element, Ptr<WorldObject> object, u16 angle)>
    eng_effect_class9_construct{0x8008B520};

// --- Animated sprites ------------------------------------------------------------------------------
// Makes an animated sprite on an object, or without one at a point.
constexpr GameRoutine<Ptr<AnimatedSprite>(CpuState&, Ptr<Effect> element, Ptr<WorldObject> object, u8 first_sprite,
                                          u32 colour, s16 size, s8 blending, s16 lifetime, u8 last_sprite, u8 period,
                                          bool starts_anywhere, Ptr<Point> offset)>
    eng_effect_class13_construct{0x8008BE38};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a circling spark; flag 1 frees it.
constexpr GameRoutine<void(Ptr<ObjectSpark> spark, u32 flags)> eng_effect_class9_destruct{0x8008B4CC};
// A spark circles on. False: it has ended.
constexpr GameRoutine<bool(Ptr<ObjectSpark> spark)> eng_effect_class9_step{0x8008B78C};
// Destroys an animated sprite; flag 1 frees it.
constexpr GameRoutine<void(Ptr<AnimatedSprite> sprite, u32 flags)> eng_effect_class13_destruct{0x8008BDE4};
// An animated sprite follows its object and changes textures. False: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<AnimatedSprite> sprite)> eng_effect_class13_step{0x8008C064};
