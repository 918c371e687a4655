#include "battle/objects/base_builder.h"

#include "battle/blocks/bases.h"
#include "battle/effects/effects.h"
#include "battle/effects/particles.h"
#include "battle/effects/small_effects.h"
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "battle/models/model.h"
#include "battle/objects/condition.h"
#include "battle/objects/references.h"
#include "battle/objects/scenery_frame.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/members.h"
#include "battle/units/construction.h"
#include "battle/units/control.h"
#include "battle/units/death.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/shots.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "sdk/text.h"

#include <algorithm>

// --- Its parts -----------------------------------------------------------------------------------------

namespace {

constexpr u32 kTurrets = 4;

Ptr<ModelPart> model_of(Ptr<Scenery> builder) { return builder->model->set->parts[0]; }

bool begins_with(Text name, Text beginning, s32 letters) { return sdk_strncmp(beginning, name, letters) == 0; }

// Parts of a pair end in 1 and 2.
void note_part(Ram<u8> (&pair)[2], u8 digit, u32 node) {
    if (digit == '1' || digit == '2') pair[digit - '1'] = u8(node);
}

}  // namespace

void eng_base_builder_setup(Ptr<Scenery> builder) {
    constexpr Text kTurningPart{0x80051900}, kSlidingPart{0x80051908};
    *lost_turret_count = 0;
    *base_builder = builder;
    builder->flags |= kSceneryIsBuilder | kSceneryIsBuilding | kSceneryStandsFirm;
    if (builder->type) builder->type->flags |= kSceneryKindIsProtected;
    const Ptr<ModelPart> model = model_of(builder);
    for (u32 i = 0; i < model->count; ++i) {
        const Text name = FIELD(model->nodes + i, name);
        if (begins_with(name, kTurningPart, 7)) note_part(builder->turning_nodes, name[8], i);
        if (begins_with(name, kSlidingPart, 4)) note_part(builder->sliding_nodes, name[5], i);
    }
    eng_scenery_wake(builder);
}

void eng_base_builder_mount_turrets(CpuState& cpu, Ptr<Scenery> builder) {
    cpu_enter(cpu);
    constexpr Text kTurretPart{0x80051910};
    const u32 heading = builder->heading & 0xFFF;
    const SineCosine& way = sine_table[heading];
    const Ptr<ModelPart> model = model_of(builder);
    for (u32 i = 0; i < model->count; ++i) {
        const Ptr<ModelNode> node = model->nodes + i;
        if (!begins_with(FIELD(node, name), kTurretPart, 13)) continue;
        const auto turret = game_map_object_create(cpu, kBuilderTurretId, FIELD(builder, position)).as<GunTurret>();
        if (!turret) continue;
        const s32 x = node->position.x, z = node->position.z;
        turret->team = s16(*team_count - 1);
        turret->position.x += (way.cosine * x - way.sine * z) >> 12;
        turret->position.z += (way.sine * x + way.cosine * z) >> 12;
        turret->position.y += node->position.y;
        turret->pitch = turret->roll = 0;
        turret->heading = turret->travel.heading = u16((u32(sdk_atan2(x, z)) + heading) & 0xFFF);
        eng_matrix_turn_zyx(FIELD(turret, pitch).as<ShortVector>(), FIELD(turret, matrix));
    }
}

// --- Blocks for its base -------------------------------------------------------------------------------

namespace {

constexpr u32 kItem = 11, kBlocksOfItem = 8;

// It builds for the last two teams, until both have all the units that it makes.
bool is_full(const Team& team) { return team.member_slots.used >= kMostMembers; }
bool has_work() {
    const u32 count = *team_count;
    return count < 2 || !is_full(teams[count - 1]) || !is_full(teams[count - 2]);
}

void drop_block(Ptr<Scenery> builder) {
    constexpr u16 kPause = 31;
    const u16 frames = u16(match_clock->frames - builder->last_landing);
    if (frames < kPause || game_base_block_count(builder->base) >= kBlocksOfItem || !has_work()) return;
    const Ptr<Block> block = game_base_build_blocks(builder->base, kItem, true);
    if (!block) return;
    eng_object_refer_to(builder, block);
    builder->block = block;
    block->position.y = -8192;
    block->velocity.y = 30 * 64;
    block->flags |= kBlockHitsOnlyBlocks;
}

// True: the beam has caught it.
bool follow_block(Ptr<Scenery> builder, bool is_weak) {
    constexpr s16 kLanded = 256, kBeam = 2048;
    const Ptr<Block> block = builder->block;
    block->velocity.y = std::min<s16>(block->velocity.y, is_weak ? 240 * 64 : 120 * 64);
    const s16 height = s16(builder->position.y - block->position.y);
    if (height < kLanded) {
        eng_object_refer_less(builder, block);
        builder->block = {};
        builder->last_landing = u16(match_clock->frames);
    }
    return height <= kBeam;
}

}  // namespace

// --- Units ---------------------------------------------------------------------------------------------

Ptr<Actor> builder_release(CpuState& cpu, Ptr<Scenery> builder, u16 kind, Ptr<Team> team, s16 x, s16 z) {
    const Ptr<Actor> unit = eng_level_unit_create(cpu, kind);
    if (!unit) return {};
    unit_come_to_life(cpu, unit);
    eng_unit_set_owner(unit, team);
    unit->position.x = x;
    unit->position.z = z;
    unit->position.y = eng_ground_height(FIELD(builder, position));
    if (!eng_team_add_member(team, unit)) {
        object_destroy(cpu, unit, 3);
        return {};
    }
    eng_unit_set_controller(cpu, unit, kControllerComputer);
    unit->shown_palette_row = 0;
    return unit;
}

namespace {

constexpr u16 kPoweredUp = 512;

void double_shape(Ptr<Actor> unit) {
    auto& shape = unit->shape.round;
    const u16 radius = u16(2 * eng_shape_radius(FIELD(unit, shape)));
    shape.radius = radius;
    shape.radius_squared = u32(radius) * radius;
    shape.height = u16(2 * shape.height);
}

void release_units(CpuState& cpu, Ptr<Scenery> builder) {
    constexpr s16 kApart = 500;
    const CollisionShape& shape = builder->shape;
    const SineCosine& ahead = sine_table[builder->heading & 0xFFF];
    const s32 reach = shape.round.radius + 256;  // of a box its depth
    const s32 x = ahead.sine * reach >> 13, z = ahead.cosine * reach >> 13;

    const StackLocal<Point> point(cpu), push(cpu);
    point->set(s16(shape.centre.x + x), shape.centre.y, s16(shape.centre.z + z));
    push->set(3, 3, 3);
    eng_effect_spawn(cpu, kSpawnBlockBreaks, point, push);

    const u32 count = *team_count;
    teams[count - 1].building_item = s32(kItem);
    teams[count - 1].builder = {};
    if (const Ptr<Block> block = game_base_block_at(builder->base, 0)) block->flags |= kBlockIsGone;
    if (count < 2) return;
    for (u32 number = count - 2; number < count; ++number) {
        const Ptr<Team> team = teams + number;
        if (is_full(*team)) continue;
        const u16 kind = u16(46 + 2 * (sdk_rand() & 1));
        const s32 aside = number == count - 2 ? kApart : 0;
        const Ptr<Actor> unit = builder_release(cpu, builder, kind, team, s16(shape.centre.x + 3 * x / 2 + aside),
                                                s16(shape.centre.z + 3 * z / 2 + aside));
        if (unit) double_shape(unit);
    }
}

// It powers up as long as its base is complete.
void charge(Ptr<Scenery> builder, bool is_complete) {
    constexpr u16 kStep = 60;
    if (is_complete && builder->charge < kPoweredUp) builder->charge += kStep;
    else builder->charge = u16(std::max(builder->charge - kStep, 0));
}

void move_beam(Ptr<Scenery> builder, bool is_on) {
    constexpr s32 kStep = 60, kFull = 256;
    builder->beam = u16(std::clamp(builder->beam + (is_on ? kStep : -kStep), 0, kFull));
}

}  // namespace

// --- Where its turrets were ----------------------------------------------------------------------------

void eng_base_builder_lose_turret(Ptr<Scenery> builder, Ptr<MapObject> turret) {
    const u32 count = *lost_turret_count;
    if (count >= kTurrets) return;
    lost_turrets[count] = turret->position;
    *lost_turret_count = count + 1;
    if (count + 1 == kTurrets && builder->type) builder->type->flags &= ~kSceneryKindIsProtected;
}

namespace {

// It strikes the ground farther out, which burns then.
void strike_lightning(CpuState& cpu, Ptr<Scenery> builder, Ptr<Point> turret) {
    constexpr u32 kFire = 72;
    constexpr u16 kWidth = 150;
    const Ptr<Shot> record = game_shot_alloc(0);
    const Ptr<Shot> fire = record ? game_patch_construct(record, true) : record;
    if (!fire) return;
    shot_begin(cpu, fire, shot_types[kFire], {});

    const s32 x = s16(turret->x - builder->position.x), z = s16(turret->z - builder->position.z);
    const s32 share = s32(sdk_rand() & 0xFF) + 1024;
    const StackLocal<Point> end(cpu);
    end->set(s16(turret->x + (x * share >> 12)), 0, s16(turret->z + (z * share >> 12)));
    end->y = eng_ground_height(end);
    if (const Ptr<SmallEffect> effect = eng_small_effect_alloc())
        eng_beam_construct(effect, turret, end, kWidth, kBeamRuns, true);

    fire->position = *end;
    fire->velocity.set(0, 4, 0);
    fire->direction.y = 4096;
    fire->speed = 4;
    eng_shape_set_centre(FIELD(fire, shape), FIELD(fire, position));
    fire->spared = builder;
    eng_object_refer_to(fire, builder);
}

void eng_base_builder_spark(CpuState& cpu, Ptr<Scenery> builder) {
    cpu_enter(cpu);
    for (u32 i = 0; i < *lost_turret_count; ++i) {
        const Ptr<Point> turret = lost_turrets + i;
        sdk_rand();
        sdk_rand();
        if ((sdk_rand() & 0xFF) > 200)
            for (const u32 kind : {4, 6}) eng_particle_construct(eng_effect_alloc(), turret, {}, kind, 64, 3, 192, 48);
        if ((sdk_rand() & 0xFF) > 252) strike_lightning(cpu, builder, turret);
    }
}

}  // namespace

// --- A frame -------------------------------------------------------------------------------------------

void eng_base_builder_update(CpuState& cpu, Ptr<Scenery> builder) {
    cpu_enter(cpu);
    if (builder->base) {
        const bool is_weak = strength_left(*builder) < 50;
        if (is_weak && builder->last_landing != 0) builder->last_landing -= 1;  // and so it hurries
        bool has_caught_block = false;
        if (builder->block) has_caught_block = follow_block(builder, is_weak);
        else drop_block(builder);
        move_beam(builder, has_caught_block);
        const bool is_complete = game_base_block_count(builder->base) >= kBlocksOfItem;
        charge(builder, is_complete);
        if (is_complete && builder->charge >= kPoweredUp) release_units(cpu, builder);
    }
    eng_base_builder_spark(cpu, builder);
}

static const TranslatedFunctions functions(kEng, {
    {0x8008FBB0, translated<eng_base_builder_setup>},
    {0x8008FCCC, translated<eng_base_builder_mount_turrets>},
    {0x8008FE78, translated<eng_base_builder_update>},
    {0x800903D8, translated<eng_base_builder_lose_turret>},
    {0x80090434, translated<eng_base_builder_spark>},
});
