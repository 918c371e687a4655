#include "battle/units/camouflage.h"

#include "battle/effects/effects.h"
#include "battle/effects/particles.h"
#include "battle/ground/queries.h"
#include "battle/objects/motion.h"
#include "battle/units/carrying.h"
#include "battle/units/partners.h"
#include "battle/units/unit_type.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>
#include <cstdlib>

// --- Hiding ----------------------------------------------------------------------------------------

void eng_holder_end_camouflage(CpuState& cpu, Ptr<HoldingObject> object) {
    cpu_enter(cpu);
    constexpr s32 kSixth = 683;
    if (object->holder_flags & kHolderIsHidden) {
        const StackLocal<ShortVector> velocity(cpu);
        for (s32 angle = 0; angle < 4096; angle += kSixth) {
            velocity->set(sine_table[angle].sine >> 5, 0, sine_table[angle].cosine >> 5);
            const Ptr<Effect> element = eng_effect_alloc();
            const s16 size = s16((sdk_rand() & 0x3F) | 0x40);
            eng_particle_construct(element, FIELD(object, position), velocity, 6, size, 3, 0xC0C000, 0x303000);
        }
    }
    object->camouflage = 0;
    object->holder_flags &= ~kHolderIsHidden;
}

// It hides a little better where it is neither hot nor colder than the level.
void eng_holder_grow_camouflage(Ptr<HoldingObject> object) {
    const bool is_mild = *level_temperature * 64 <= object->temperature && object->temperature < kHotTemperature;
    const u16 most = is_mild ? 121 : 115;
    object->camouflage = std::min<u16>(object->camouflage + 1, most);
}

bool eng_holder_is_hidden_from(Ptr<HoldingObject> object, Ptr<Actor> seeker) {
    constexpr u32 kSeesHidden = 2;
    if (!(object->holder_flags & kHolderIsHidden)) return false;
    if (seeker) {
        const UnitType& kind = *seeker->type;
        if (seeker->crate_effect == kEffectSeesHidden || kind.special_class == kSeesHidden) return false;
        if (kind.number == kUnitFloater || kind.number == kUnitMegaFloater) return false;
    }
    return object->camouflage >= kCamouflageHides;
}

// --- Ammunition, and how it would die --------------------------------------------------------------

static void eng_holder_spend_ammunition(Ptr<HoldingObject> object, u16 amount) { object->ammunition -= amount; }

void eng_holder_add_ammunition(Ptr<HoldingObject> object, u16 amount) {
    object->ammunition = std::min<u16>(u16(object->ammunition + amount), 500);
}

void eng_holder_set_death(Ptr<HoldingObject> object, u32 bits) {
    constexpr u32 kBoth = kHolderDiesBurnt | kHolderDiesFrozen;
    if ((object->holder_flags & kBoth) == kBoth) return;
    object->holder_flags = (object->holder_flags & ~kBoth) | bits;
}

// --- Run over --------------------------------------------------------------------------------------

static void flatten(CpuState& cpu, Ptr<Actor> unit) {
    unit->push.set(0, 0, 0);
    unit->position.y = eng_ground_height(FIELD(unit, position));
    if (!(unit->object_flags & kObjectIsFlattened)) {
        unit->squash = kSquashFlat;
        unit->object_flags |= kObjectIsFlattened;
        sys_sfx_play(kSoundFlattened, FIELD(unit, position), 3000);
    }
    unit->squash_speed = 0;
    if (eng_unit_carries_block(unit)) unit_put_down(cpu, unit);
    if (unit->partner) eng_unit_set_partner(cpu, unit, {});
    if (unit->holder) eng_unit_set_partner(cpu, unit->holder, {});
}

void eng_unit_run_into(CpuState& cpu, Ptr<WorldObject> other, Ptr<Actor> unit) {
    cpu_enter(cpu);
    constexpr s32 kFlattening = 640;
    const u32 kind = unit->type->number;
    if (kind == kUnitFloater || kind == kUnitMegaFloater || kind == kUnitSpinner || kind == kUnitMegaSpinner) return;

    const Point &from = unit->shape.centre, &to = other->shape.centre;
    const SineCosine& way = sine_table[sdk_atan2(to.x - from.x, to.z - from.z) & 0xFFF];
    const auto along = [&](s32 x, s32 z) { return way.sine * x + way.cosine * z; };
    const s32 x = other->velocity.x, z = other->velocity.z;
    const s32 parting = along(x - unit->velocity.x, z - unit->velocity.z) >> 12;
    const s32 strength = std::max<s32>(-along(x, z) >> 12, other->velocity.y);

    const bool stands = unit->position.y >= eng_ground_height(FIELD(unit, position));
    if (unit->object_flags & kObjectIsFlattened || (stands && strength > kFlattening)) return flatten(cpu, unit);
    if (parting >= 0) return;
    const s32 speed = std::abs(other->speed);
    unit->push.x -= way.sine * speed >> 4;
    unit->push.z -= way.cosine * speed >> 4;
}

static const TranslatedFunctions functions(kEng, {
    {0x80075410, translated<eng_holder_end_camouflage>},
    {0x80075514, translated<eng_holder_grow_camouflage>},
    {0x80075628, translated<eng_holder_spend_ammunition>},
    {0x8007563C, translated<eng_holder_add_ammunition>},
    {0x80075EF8, translated<eng_holder_is_hidden_from>},
    {0x80076240, translated<eng_unit_run_into>},
    {0x800764BC, translated<eng_holder_set_death>},
});
