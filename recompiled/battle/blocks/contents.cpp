#include "battle/blocks/contents.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/blocks.h"
#include "battle/blocks/drops.h"
#include "battle/blocks/joining.h"
#include "battle/effects/spawning.h"
#include "battle/level/entries.h"
#include "battle/map_objects/map_objects.h"
#include "battle/objects/crate_drops.h"
#include "battle/objects/crates.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/statistics.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/shot.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>
#include <bit>

// --- The level's toys --------------------------------------------------------------------------------

namespace {

constexpr u32 kRandomCrates = 2;
constexpr s32 kMegaSlots = 7;  // the toy of a mega block is so many slots further on

// [42] slot of the toy in a block, by size from one cell on
constexpr Ptr<Ram<s16>> block_slots{0x801165F0};

bool is(Ptr<LevelEntry> entry, s32 category, s32 value) {
    return entry && entry->category == category && entry->value == value;
}

}  // namespace

void game_slot_table_load(Ptr<LevelSlotData> data) {
    constexpr u32 kToySlots[] = {0, 1, 2, 5, 6, 10};
    for (u32 slot = 0; slot < kLevelSlots; ++slot) level_slots[slot] = {};
    for (u32 toy = 0; toy < std::size(kToySlots); ++toy) {
        level_slots[kToySlots[toy]] = eng_level_entry(data->toys[toy].entry);
        const s16 mega = data->toys[toy].mega_entry;
        if (mega != -1) level_slots[kToySlots[toy] + kMegaSlots] = eng_level_entry(u16(mega));
    }
    random_crate_entries[0] = eng_level_entry(kFirstRandomCrate);
    random_crate_entries[1] = eng_level_entry(kSecondRandomCrate);
}

Ptr<LevelEntry> game_slot_get(s32 slot, u32 which) {
    const bool is_slot = slot >= -1 && slot < s32(kLevelSlots);  // the second random crate lies before the first slot
    return is_slot ? level_slots[u32(slot)] : random_crate_entries[which & 1];
}

s32 game_slot_find(s32 category, s32 value) {
    for (u32 crate = 0; crate < kRandomCrates; ++crate)
        if (is(random_crate_entries[crate], category, value)) return s32(crate);
    for (u32 slot = 0; slot < kLevelSlots; ++slot)
        if (is(level_slots[slot], category, value)) return s32(slot) + 1;
    return -1;
}

Ptr<LevelEntry> game_slot_pick_random(s32 category) {
    std::vector<Ptr<LevelEntry>> entries;
    for (u32 slot = 0; slot < kLevelSlots; ++slot)
        if (const Ptr<LevelEntry> entry = level_slots[slot]; entry && entry->category == category)
            entries.push_back(entry);
    return entries.empty() ? Ptr<LevelEntry>{} : entries[sdk_rand() % entries.size()];
}

Ptr<LevelEntry> block_toy(u32 size, bool is_mega) {
    return game_slot_get(block_slots[size - kOneCell] + (is_mega ? kMegaSlots : 0), 0);
}

// --- Breaking --------------------------------------------------------------------------------------

namespace {

// In a base the toy of its size comes out, and what lies on it comes down.
void break_in_base(CpuState& cpu, Ptr<Block> block, Ptr<Actor> breaker, bool is_mega, Ptr<Point> sizes) {
    constexpr u32 kLongBlock = 25;  // of two layers
    constexpr s32 kOtherToy = 12, kOtherLongToy = 13;
    if (breaker) {
        breaker->owner->builder = {};
        breaker->owner->build_cell = 0;
    }
    Ptr<LevelEntry> toy = block_toy(block->size, is_mega);
    if (!is_mega && match_settings->flags & kCheatOtherToys) {
        if (block->size == kOneCell) toy = game_slot_get(kOtherToy, 0);
        if (block->size == kLongBlock) toy = game_slot_get(kOtherLongToy, 0);
    }
    game_base_knock_blocks_above(cpu, game_base_of(block), block);
    eng_effect_spawn(cpu, is_mega ? kSpawnMegaBlockBreaks : kSpawnBlockBreaks, FIELD(block, position), sizes);
    eng_crate_create(cpu, toy, breaker, FIELD(block, position));
}

void break_loose(CpuState& cpu, Ptr<Block> block, Ptr<Actor> breaker, bool is_mega) {
    eng_effect_spawn(cpu, is_mega ? kSpawnBlueCube : kSpawnRedCube, FIELD(block, position), {});
    eng_crates_scatter(cpu, breaker, FIELD(block, position), is_mega ? 4 : 1);
}

// One that the level presets has its own toy; others let the next chest fall.
void open_chest(CpuState& cpu, Ptr<Block> chest, Ptr<Actor> breaker, Ptr<Point> sizes) {
    const u32 contents = chest->flags & kBlockContents;
    constexpr u32 kFirstContent = std::countr_zero(u32(kBlockContents));
    const Ptr<LevelEntry> toy = contents ? game_slot_get(preset_slots[std::countr_zero(contents) - kFirstContent], 0)
                                         : block_toy(game_chest_make_next_due(), false);
    sizes->set(2, 2, 2);
    eng_effect_spawn(cpu, kSpawnChestOpens, FIELD(chest, position), sizes);
    eng_crate_create(cpu, toy, breaker, FIELD(chest, position));
}

}  // namespace

void game_block_break_into_crates(CpuState& cpu, Ptr<Block> block, Ptr<Actor> breaker) {
    cpu_enter(cpu);
    const bool is_in_base = block->base_number != kNoBase, is_mega = block->flags & kBlockIsMega;
    if (breaker) eng_statistics_add(breaker->owner, is_in_base ? kCountsBaseBlocks : kCountsLooseBlocks, 1);
    const StackLocal<Point> sizes(cpu);
    const BlockSize size(block->size);
    sizes->set(s16(size.columns), s16(size.layers), s16(size.rows));
    sys_sfx_play(kSoundBlockBreaks, FIELD(block, position));
    if (block->flags & kBlockIsChest) open_chest(cpu, block, breaker, sizes);
    else if (is_in_base) break_in_base(cpu, block, breaker, is_mega, sizes);
    else break_loose(cpu, block, breaker, is_mega);
}

void game_block_split(CpuState& cpu, Ptr<Block> block) {
    constexpr u16 kSpeed = 30;
    constexpr s16 kLift = -60;
    cpu_enter(cpu);
    const BlockSize size(block->size);
    const StackLocal<Point> place(cpu);
    const Vector centre = vector_of(block->shape.centre);
    const auto along = [](s32 middle, u32 count, u32 number) {
        return s16(middle + kBlockEdge * s32(number) - kBlockEdge * s32(count) / 2);
    };
    if (block->base_number != kNoBase) game_block_leave_base(block);
    block->shape.kind = kShapeSphere;
    block->size = kOneCell;

    for (u32 column = 0; column < size.columns; ++column)
        for (u32 layer = 0; layer < size.layers; ++layer)
            for (u32 row = 0; row < size.rows; ++row) {
                place->set(along(centre.x, size.columns, column), along(centre.y, size.layers, layer),
                           along(centre.z, size.rows, row));
                const bool is_first = column + layer + row == 0;
                if (const Ptr<Block> piece = is_first ? block : new_block(kMostBlocks)) {
                    piece->position.set(place->x, place->y, place->z);
                    block_throw(cpu, piece, u16(sdk_rand() & 0xFFF), kSpeed, kLift);
                    piece->object_flags = block->object_flags;
                } else if (!(block->flags & kBlockBreaksOnLanding)) {
                    const Ptr<LevelEntry> content = game_slot_get(-2, sdk_rand());
                    if (const Ptr<Crate> crate = eng_crate_create(cpu, content, {}, place)) {
                        crate->travel.heading = u16(sdk_rand() & 0xFFF);
                        crate->speed = 40;
                        crate->velocity.y = -4800;
                    }
                }
            }
}

// --- Being hit ---------------------------------------------------------------------------------------

namespace {

u32 strength_of(CpuState& cpu, Ptr<WorldObject> other, u32 category) {
    constexpr u32 kStrongest = 20;
    u32 strength = 0;
    if (category == kCategoryMapObject) {
        strength = map_object_strike_damage(*other.as<MapObject>());
    } else if (category == kCategoryBlock) {
        if (other.as<Block>()->flags & kBlockIsBomb) strength = kStrongest;
    } else if (category == kCategoryShot) {
        strength = shot_damage(cpu, other.as<Shot>());
    }
    return std::min(strength, kStrongest);
}

bool is_bolt(Ptr<WorldObject> object, u32 category) {
    constexpr u8 kBolt = 1;
    const Ptr<Shot> shot = object.as<Shot>();
    return category == kCategoryShot && shot->type && shot->type->guidance == kBolt;
}

void game_block_touched(CpuState& cpu, Ptr<Block> block, Ptr<WorldObject> other) {
    constexpr u32 kStrongStrike = 2, kThrows = 11;
    cpu_enter(cpu);
    const u32 category = object_category(cpu, other);
    const bool is_shot = category == kCategoryShot;
    const Ptr<Shot> shot = other.as<Shot>();
    if (block->size != kOneCell && !(is_shot && strike_class(cpu, shot) == kStrongStrike)) return;
    block->flags &= ~kBlockHitsOnlyBlocks;
    if (block->object_flags & kObjectIsHeld) return;
    drop_zone_forget(block);
    if (block->base_number != kNoBase && is_shot) {
        const Ptr<WorldObject> owner = shot->owner;
        if (owner && object_category(cpu, owner) == kCategoryUnit && owner.as<Actor>()->type->number == kUnitMegaTosser)
            block->flags |= kBlockBreaksOnLanding;
        return game_block_split(cpu, block);
    }

    const u32 strength = strength_of(cpu, other, category);
    const u16 heading =
        u16(sdk_atan2(block->position.x - other->position.x, block->position.z - other->position.z) & 0xFFF);
    if (strength >= kThrows && !is_bolt(other, category)) {
        block_throw(cpu, block, heading, u16(3 * strength), s16(-6 * s32(strength)));
        block->flags &= ~kBlockSeeksNeighbours;
    } else {  // it wobbles
        const SineCosine& way = sine_table[heading];
        block->up_speed.x -= way.sine * s32(strength) / 64;
        block->up_speed.y -= way.cosine * s32(strength) / 64;
    }
    if (is_shot) eng_effect_of_impact(cpu, kCategoryBlock, shot);
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800E47E8, translated<game_block_break_into_crates>},
    {0x800E62CC, translated<game_block_touched>},
    {0x800E6758, translated<game_block_split>},
    {0x800E7E10, translated<game_slot_table_load>},
    {0x800E7FC8, translated<game_slot_get>},
    {0x800E8010, translated<game_slot_find>},
    {0x800E80B8, translated<game_slot_pick_random>},
});
