// Effects that follow an object: sparks and animated sprites.
#pragma once
#include "battle/effects/effects.h"
#include "battle/objects/world_object.h"
#include "console/image_tables.h"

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
    Ram<Ptr<WorldObject>> object;  // that it follows: a unit
};
static_assert(offsetof(ObjectSpark, age) == 32 && sizeof(ObjectSpark) == 44);

inline constexpr auto circling_spark_vtable = method_table<kEng, 0x80051790, 5>;
inline constexpr auto object_spark_vtable = method_table<kEng, 0x800517B8, 5>;
inline constexpr auto animated_sprite_vtable = method_table<kEng, 0x80051830, 5>;

// Makes a spark somewhere around an object's shape.
Ptr<ObjectSpark> eng_object_spark_construct(Ptr<Effect> element, Ptr<WorldObject> object);
// Makes a spark that circles an object.
Ptr<ObjectSpark> eng_circling_spark_construct(Ptr<Effect> element, Ptr<WorldObject> object, u16 angle);

// --- Animated sprites ------------------------------------------------------------------------------
// Makes an animated sprite on an object, or without one at a point.
Ptr<AnimatedSprite> eng_animated_sprite_construct(CpuState&, Ptr<Effect> element, Ptr<WorldObject> object,
                                                  u8 first_sprite, u32 colour, s16 size, s8 blending, s16 lifetime,
                                                  u8 last_sprite, u8 period, bool starts_anywhere, Ptr<Point> offset);
