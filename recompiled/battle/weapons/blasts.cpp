// What is left where a shot bursts: the blast itself, further shots, and patches that go on burning.
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/models/models.h"
#include "battle/models/poses.h"
#include "battle/objects/references.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "battle/weapons/looks.h"
#include "battle/weapons/shot_frame.h"
#include "battle/weapons/shot_motion.h"
#include "battle/weapons/shots.h"
#include "battle/weapons/weapon.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr u32 kRed = 0xC0, kBlue = 0xC00000;

// A flame's colour, with more or less yellow in it
u32 flame_colour(u32 base) {
    const u32 green = sdk_rand() & 0x7F;
    return base + green * 256;
}

}  // namespace

// --- Blasts ------------------------------------------------------------------------------------------

Ptr<Shot> shot_leave_blast(CpuState& cpu, Ptr<Shot> shot) {
    const Ptr<Shot> blast = game_shot_alloc(0);
    if (!blast) return {};
    game_blast_construct(blast, true);
    shot_begin(cpu, blast, shot->type, shot->owner);
    eng_shape_set_centre(FIELD(blast, shape), FIELD(shot, position));
    shot_set_radius(*blast, shot->type->radius);
    blast->position = shot->position;
    blast->direction = shot->direction;
    return blast;
}

namespace {

bool game_blast_init(Ptr<Shot> blast, Ptr<ShotType> type, Ptr<WorldObject> owner) {
    blast->type = type;
    blast->owner = owner;
    if (owner) eng_object_refer_to(blast, owner);
    return true;
}

bool game_blast_update(CpuState& cpu, Ptr<Shot> blast) {
    strike_pass(cpu, blast, true);
    return false;
}

bool game_blast_hit_all(CpuState& cpu, Ptr<Shot> blast, bool strikes) {
    constexpr u32 kCategories = 79;
    cpu_enter(cpu);
    const ObjectList objects = eng_find_touched_objects(cpu, kCategories, FIELD(blast, shape));
    if (!strikes) return false;
    for (const Ptr<WorldObject> object : objects)
        if (object != blast->spared) object_touched(cpu, object, blast);
    return false;
}

}  // namespace

// --- Further shots -----------------------------------------------------------------------------------

void shot_take_model(CpuState& cpu, Ptr<Shot> shot) {
    const ShotType& type = *shot->type;
    if (u16(type.number) == kShotFragment || type.is_instant || type.seeks_all_round) return;
    const Ptr<ModelHandle> model = eng_model_handle_alloc();
    shot->model = model;
    if (!model) return;
    model->set = {};
    model->pose = {};
    eng_model_lookup(model, object_category(cpu, shot), u16(type.number));
}

namespace {

// Those that burst in the air throw the next ones the farther, the lower they are. Others are lifted out of the ground.
s32 speed_of_next(Ptr<Shot> shot, const ShotType& next) {
    const s32 ground = eng_ground_height(FIELD(shot, position)), radius = eng_shape_radius(FIELD(shot, shape));
    if (shot->position.y + radius >= ground) {
        shot->position.y = s16(ground - radius - 64);
        return next.top_speed;
    }
    if (next.seeks_all_round || shot->type->guidance != kGuidesRocket) return next.top_speed;
    const s32 height = std::max(std::abs(ground - shot->position.y), 1);
    return s32(sdk_sqrt12(40960 / height) * (next.range ? u32(next.range) : 512u) / 4096);
}

Ptr<Shot> make_next(CpuState& cpu, Ptr<Shot> shot, Ptr<ShotType> type) {
    const Ptr<Shot> next = game_shot_alloc(0);
    if (!next) return {};
    if (type->guidance == kGuidesPatch) game_patch_construct(next, true);
    else game_shot_construct(next, true);
    shot_begin(cpu, next, type, shot->owner);
    shot_take_model(cpu, next);
    return next;
}

// In a fan of an eighth of a turn for each, or all in half a turn
void fan_out(CpuState& cpu, Ptr<Shot> shot, Ptr<ShotType> type, s32 speed) {
    constexpr s32 kEighth = 512, kHalfTurn = 2048;
    const s32 count = shot->type->next_count;
    if (count < 1) return;
    const s32 sector = count * kEighth <= kHalfTurn ? kEighth : kHalfTurn / count;
    const SineCosine& heading = sine_table[shot->heading & 0xFFF];
    s32 middle = -(sector * (count - 1)) / 2;
    for (s32 i = 0; i < count; ++i, middle += sector) {
        const Ptr<Shot> next = make_next(cpu, shot, type);
        if (!next) continue;
        const s32 chance = sdk_rand() & 0xFFF;
        const s32 angle = (sector * chance >> 12) + middle - sector / 2;
        store(next->direction, turned_aside({heading.sine, 0, heading.cosine}, sine_table[angle & 0xFFF]));
        shot_fly(*next, speed);
        next->position = shot->position;
        game_shot_sync_shape(next);
        next->weapon_type = shot->weapon_type;
    }
}

void show_parting(Ptr<Shot> shot, const ShotType& next) {
    const Ptr<Point> place = FIELD(shot, position);
    if (next.seeks_all_round) {
        if (const Ptr<SmallEffect> ring = eng_small_effect_alloc())
            eng_wave_construct(ring, kWaveOfColdBlast, place, 768, 0);
        return;
    }
    for (u32 i = 0; i < 4; ++i) {
        const u32 colour = flame_colour(next.heat > 0 ? kRed : kBlue);
        glow(place, kGlowFades, 400, 3, colour, even_fade(colour));
        glow(place, kGlowRises, 400, 3, colour, even_fade(colour));
    }
}

}  // namespace

void game_shot_release_followups(CpuState& cpu, Ptr<Shot> shot) {
    cpu_enter(cpu);
    const s16 kind = shot->type->next_kind;
    if (kind < 0) return;
    sys_sfx_play_weapon(kSoundsParting, FIELD(shot, position), kFullVolume, shot->weapon_type);
    const Ptr<ShotType> next = shot_types[u32(kind)];
    if (!next) return;
    const s32 speed = speed_of_next(shot, *next);
    fan_out(cpu, shot, next, speed);
    show_parting(shot, *next);
}

void game_shot_trail(CpuState& cpu, Ptr<Shot> shot) {
    cpu_enter(cpu);
    if (sdk_rand() & 0x80) return eng_effect_spawn(cpu, kSpawnSmoke, FIELD(shot, position), {});
    const u32 colour = flame_colour(kRed);
    const s32 size = s32(sdk_rand() & 0x3F) + 70;
    glow(FIELD(shot, position), kGlowRises, size, 3, colour, even_fade(colour, 0x3F30));
}

// --- Burning patches ---------------------------------------------------------------------------------

namespace {

bool game_patch_init(CpuState& cpu, Ptr<Shot> patch, Ptr<ShotType> type, Ptr<WorldObject> owner) {
    cpu_enter(cpu);
    game_shot_init(patch, type, owner);
    patch->effect = shine_on(cpu, patch, {24, 31, 1, type->heat > 0 ? 0x506080u : 0xFF5000u, 180});
    return true;
}

void fall_down(CpuState& cpu, Ptr<Shot> patch) {
    constexpr s16 kSlowest = 1, kFromEdge = 3;
    patch->object_flags |= kObjectFalls;
    if (game_shot_stay_on_map(patch)) {
        patch->speed = std::max<s16>(patch->speed, kSlowest);
        shot_move(cpu, patch);
    } else {  // it has been stopped there
        patch->velocity.y = patch->speed = kFromEdge;
    }
}

void flicker(CpuState& cpu, Ptr<Shot> patch) {
    const StackLocal<Point> place(cpu);
    *place = patch->position;
    const SineCosine& angle = sine_table[sdk_rand() & 0xFFF];
    const s32 chance = sdk_rand() & 0xFFF;
    const s32 distance = chance * eng_shape_radius(FIELD(patch, shape)) >> 12;
    place->x += distance * angle.sine >> 12;
    place->z += distance * angle.cosine >> 12;

    const s32 left = patch->type->fuse - patch->age;
    const s32 size = left > 100 ? 400 : left > 15 ? left * 4 : 64;
    if (patch->type->heat > 0) {
        const u32 colour = flame_colour(kRed);
        glow(place, kGlowRises, size, 3, colour, even_fade(colour, 0x3F30));
        return;
    }
    for (u32 i = 0; i < 2; ++i) {
        const u32 colour = flame_colour(kBlue);
        glow(place, kGlowRises, size, 3, colour, even_fade(colour));
    }
}

void burn(CpuState& cpu, Ptr<Shot> patch) {
    const ShotType& type = *patch->type;
    if (patch->effect) patch->effect->size = s16((type.fuse - patch->age) * 4 + 40);
    shot_set_radius(*patch, type.radius);
    ++patch->age;
    strike_pass(cpu, patch, true);
    flicker(cpu, patch);
}

bool game_patch_update(CpuState& cpu, Ptr<Shot> patch) {
    cpu_enter(cpu);
    const Ptr<Point> place = FIELD(patch, position);
    const bool is_flame = patch->type->heat > 0;
    if (place->y < eng_ground_height(place)) {
        fall_down(cpu, patch);
    } else if (is_flame && (eng_ground_kind_at(place) & kGroundKindBits) == kGroundIce) {
        eng_effect_spawn(cpu, kSpawnSteam, place, {});
        return false;
    } else {
        burn(cpu, patch);
    }
    if (patch->age < patch->type->fuse) return true;
    if (is_flame) eng_effect_spawn(cpu, kSpawnSmoke, place, {});
    return false;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x80109E50, translated<game_shot_trail>},
    {0x8010A754, translated<game_shot_release_followups>},
    {0x8010BB4C, translated<game_blast_init>},
    {0x8010BB7C, translated<game_blast_update>},
    {0x8010BBB8, translated<game_blast_hit_all>},
    {0x8010BD4C, translated<game_patch_init>},
    {0x8010BE04, translated<game_patch_update>},
});
