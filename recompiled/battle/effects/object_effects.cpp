#include "battle/effects/object_effects.h"

#include "battle/drawing/polygons.h"
#include "battle/objects/scenery.h"
#include "battle/shapes/shapes.h"
#include "battle/units/unit.h"
#include "sdk/random.h"

#include <cstdlib>

// --- Sparks around an object -------------------------------------------------------------------------

namespace {

// Above the object's top.
s16 circling_height(const WorldObject& object) {
    return s16(-(5 * std::abs(shape_extent(object.shape).top - object.shape.centre.y) / 8));
}

// Where the object is held, it hangs from its holder's middle.
s32 spark_ground(Ptr<WorldObject> object) {
    const auto [top, bottom] = shape_extent(object->shape);
    const Ptr<Actor> holder = object.as<Actor>()->holder;
    return holder ? holder->shape.centre.y - (bottom - top) : top;
}

bool eng_object_spark_update(Ptr<ObjectSpark> spark) {
    constexpr u32 kGrowsUntil = 3, kShrinksFrom = 7;
    const WorldObject& object = *spark->object;
    if (object.id == -1) return false;
    if (spark->age < kGrowsUntil) spark->size += 48;
    else if (spark->age >= kShrinksFrom) spark->size -= 16;
    if (spark->size < 0) return false;
    ++spark->age;
    const SineCosine& angle = sine_table[spark->angle & 0xFFF];
    const Point& centre = object.shape.centre;
    spark->position.set(s16(centre.x + (angle.cosine * spark->distance >> 12)),
                        s16(spark_ground(spark->object) + spark->height),
                        s16(centre.z + (angle.sine * -spark->distance >> 12)));
    return true;
}

bool eng_circling_spark_update(Ptr<ObjectSpark> spark) {
    spark->angle += 256;
    spark->height = circling_height(*spark->object);
    return eng_object_spark_update(spark);
}

}  // namespace

Ptr<ObjectSpark> eng_object_spark_construct(Ptr<Effect> element, Ptr<WorldObject> object) {
    if (!element) return {};
    const Ptr<ObjectSpark> spark = element.as<ObjectSpark>();
    effect_begin(spark, object_spark_vtable, FIELD(object, shape.centre), kBlendAdd);
    spark->object = object;
    spark->size = 4;
    spark->colour = 0x808080;
    spark->age = 0;
    spark->sprite = 4;
    effect_rand();
    const u32 distance = (effect_rand() & 0xFFF) + 4096;  // once or twice the radius
    spark->distance = s16(distance * eng_shape_radius(FIELD(object, shape)) >> 12);
    spark->angle = u16(effect_rand() & 0xFFF);
    const s32 part = sine_table[effect_rand() & 0xFFF].sine;
    spark->height = s16(std::abs(shape_extent(object->shape).top - object->position.y) * part >> 13);
    return spark;
}

Ptr<ObjectSpark> eng_circling_spark_construct(Ptr<Effect> element, Ptr<WorldObject> object, u16 angle) {
    const Ptr<ObjectSpark> spark = eng_object_spark_construct(element, object);
    if (!spark) return {};
    spark->vtable = circling_spark_vtable;
    spark->colour = 0x408080;
    spark->sprite = 5;
    spark->distance = s16(3 * eng_shape_radius(FIELD(object, shape)) / 2);
    spark->angle = angle;
    spark->height = circling_height(*object);
    return spark;
}

// --- Animated sprites --------------------------------------------------------------------------------

namespace {

// Scenery leans: what is higher on it moves further.
void follow(AnimatedSprite& sprite, Ptr<WorldObject> object, u32 category) {
    s32 x = object->position.x + sprite.offset.x, z = object->position.z + sprite.offset.z;
    if (category == kCategoryScenery) {
        const Ptr<Scenery> scenery = object.as<Scenery>();
        x += sprite.offset.y * scenery->wobble[0] >> 12;
        z += sprite.offset.y * scenery->wobble[1] >> 12;
    }
    sprite.position.set(s16(x), s16(object->position.y + sprite.offset.y), s16(z));
}

bool eng_animated_sprite_update(CpuState& cpu, Ptr<AnimatedSprite> sprite) {
    cpu_enter(cpu);
    if (const Ptr<WorldObject> object = sprite->object) {
        if (object->id == -1) return false;
        const u32 category = object_category(cpu, object);
        if (category == kCategoryUnit && object.as<Actor>()->state & kActorIsDead) return false;
        follow(*sprite, object, category);
    }
    if (sprite->first_sprite != sprite->last_sprite && sprite->timer == sprite->period) {
        ++sprite->sprite;
        if (sprite->sprite > sprite->last_sprite) sprite->sprite = u8(sprite->first_sprite);
        sprite->timer = 0;
    }
    if (sprite->lifetime > 0 && sprite->lifetime <= sprite->age) return false;
    ++sprite->age;
    ++sprite->timer;
    return true;
}

}  // namespace

Ptr<AnimatedSprite> eng_animated_sprite_construct(CpuState& cpu, Ptr<Effect> element, Ptr<WorldObject> object,
                                                  u8 first_sprite, u32 colour, s16 size, s8 blending, s16 lifetime,
                                                  u8 last_sprite, u8 period, bool starts_anywhere, Ptr<Point> offset) {
    cpu_enter(cpu);
    if (!element) return {};
    const Ptr<AnimatedSprite> sprite = element.as<AnimatedSprite>();
    effect_begin(sprite, animated_sprite_vtable, object ? FIELD(object, position) : offset, blending);
    sprite->object = object;
    sprite->sprite = first_sprite;
    sprite->first_sprite = first_sprite;
    sprite->last_sprite = last_sprite;
    sprite->timer = sprite->age = 0;
    sprite->period = period;
    sprite->lifetime = lifetime;
    sprite->colour = colour;
    sprite->size = size;
    sprite->rotation = 0;
    sprite->offset.set(0, 0, 0);
    if (object) {
        if (offset) sprite->offset = *offset;
        follow(*sprite, object, object_category(cpu, object));
    }
    if (starts_anywhere && first_sprite != last_sprite)
        sprite->sprite += (last_sprite - first_sprite) * s32(sdk_rand() & 0xFFF) >> 12;
    return sprite;
}

static const TranslatedFunctions functions(kEng, {
    {0x8008AEB4, translated<eng_effect_destruct>},
    {0x8008AF0C, translated<eng_object_spark_construct>},
    {0x8008B248, translated<eng_object_spark_update>},
    {0x8008B4CC, translated<eng_effect_destruct>},
    {0x8008B520, translated<eng_circling_spark_construct>},
    {0x8008B78C, translated<eng_circling_spark_update>},
    {0x8008BDE4, translated<eng_effect_destruct>},
    {0x8008BE38, translated<eng_animated_sprite_construct>},
    {0x8008C064, translated<eng_animated_sprite_update>},
});
