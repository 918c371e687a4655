#include "battle/effects/puffs.h"

#include "battle/drawing/polygons.h"

#include <iterator>

namespace {

// False: nothing is left of its colour.
bool fade(Effect& effect, u32 by) {
    if (by >= effect.colour) return false;
    effect.colour = (effect.colour - by) & 0xFFFFFF;
    return true;
}

}  // namespace

// --- Puffs -------------------------------------------------------------------------------------------

Ptr<Puff> eng_puff_construct(Ptr<Effect> element, Ptr<Point> position, s8 blending, Ptr<PuffProfile> profile) {
    if (!element) return {};
    const Ptr<Puff> puff = element.as<Puff>();
    effect_begin(puff, puff_vtable, position, blending);
    puff->age = 0;
    puff->size = s16(profile->size);
    puff->profile = profile;
    puff->colour = profile->colour;
    puff->sprite = (effect_rand() & 31) < 17 ? 1 : 0;
    puff->rotation = 0;
    return puff;
}

static bool eng_puff_update(Ptr<Puff> puff) {
    const PuffProfile& profile = *puff->profile;
    ++puff->age;
    puff->position.y -= profile.rise;
    const bool grows = profile.growth > 0;
    if (grows ? puff->size < profile.last_size : puff->size > profile.last_size) puff->size += profile.growth;
    return fade(*puff, profile.fade);
}

static bool eng_rising_puff_update(Ptr<RisingPuff> puff) {
    const PuffProfile& profile = *puff->profile;
    ++puff->age;
    puff->offset.y -= profile.rise;
    const WorldObject& object = *puff->object;
    if (object.id == -1) return false;
    puff->position.set(s16(object.position.x + puff->offset.x), s16(object.position.y + puff->offset.y),
                       s16(object.position.z + puff->offset.z));
    if (puff->size < profile.last_size) puff->size += profile.growth;
    return fade(*puff, profile.fade);
}

// --- Glowing lights ----------------------------------------------------------------------------------

Ptr<Glow> eng_glow_construct(Ptr<Effect> element, Ptr<Point> position, s16 size, u8 sprite, Ptr<GlowProfile> profile) {
    if (!element) return {};
    const Ptr<Glow> glow = element.as<Glow>();
    effect_begin(glow, glow_vtable, position, kBlendAdd);
    glow->size = size;
    glow->colour = 0;
    glow->age = 0;
    glow->sprite = sprite;
    glow->rotation = 0;
    glow->profile = profile;
    return glow;
}

static bool eng_glow_update(Ptr<Glow> glow) {
    const GlowProfile& profile = *glow->profile;
    if (glow->profile == glow_profiles + kGrowingGlow && glow->age != 0) glow->size += glow->size >> 2;
    if (glow->age < profile.brightens_until) glow->colour += profile.brightening;
    else if (glow->age < profile.lifetime) glow->colour -= profile.fade;
    else return false;
    ++glow->age;
    glow->colour &= 0xFFFFFF;
    return true;
}

// --- Puffs that drift off an object ------------------------------------------------------------------

Ptr<ObjectPuff> eng_object_puff_construct(Ptr<Effect> element, Ptr<WorldObject> object, s32 side, u16 growth) {
    static constexpr struct {
        u16 rotation;
        s16 shift_x, rise, drift_x, drift_y;
    } kSides[] = {
        {0, -100, -350, -30, 0}, {0x800, 100, -350, 30, 0}, {0xE00, -100, -500, -20, -20}, {0xA00, 100, -500, 20, -20}};
    if (!element) return {};
    const Ptr<ObjectPuff> puff = element.as<ObjectPuff>();
    effect_begin(puff, object_puff_vtable, FIELD(object, position), kBlendAdd);
    puff->colour = 0x805030;
    puff->object = object;
    puff->size = 0;
    puff->age = 0;
    puff->sprite = 9;
    if (u32(side) < std::size(kSides)) {
        const auto& [rotation, shift_x, rise, drift_x, drift_y] = kSides[side];
        puff->rotation = rotation;
        puff->next_shift_x = shift_x;
        puff->rise = rise;
        puff->drift_x = drift_x;
        puff->drift_y = drift_y;
    }
    puff->growth = growth;
    return puff;
}

static bool eng_object_puff_update(Ptr<ObjectPuff> puff) {
    constexpr u32 kGrowsUntil = 7, kShrinksFrom = 11;
    const WorldObject& object = *puff->object;
    if (object.id == -1) return false;
    if (puff->age < kGrowsUntil) puff->size += puff->growth;
    else if (puff->age >= kShrinksFrom) puff->size -= 2 * puff->growth;
    if (puff->size < 0) return false;
    ++puff->age;
    puff->position = object.position;
    puff->position.y += puff->rise;
    puff->shift_x = puff->next_shift_x;
    puff->next_shift_x += puff->drift_x;
    puff->rise += puff->drift_y;
    return true;
}

static const TranslatedFunctions functions(kEng, {
    {0x80083908, translated<eng_puff_construct>},
    {0x800839F0, translated<eng_effect_destruct>},
    {0x80083A44, translated<eng_puff_update>},
    {0x80083AF0, translated<eng_glow_construct>},
    {0x80083B70, translated<eng_effect_destruct>},
    {0x80083BC4, translated<eng_glow_update>},
    {0x8008AC3C, translated<eng_object_puff_construct>},
    {0x8008AD80, translated<eng_effect_destruct>},
    {0x8008ADD4, translated<eng_object_puff_update>},
    {0x8008BCBC, translated<eng_effect_destruct>},
    {0x8008BD10, translated<eng_rising_puff_update>},
});
