#include "battle/minds/tasks/searches.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/blocks.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/level/placing.h"
#include "battle/map_objects/map_object.h"
#include "battle/objects/crates.h"
#include "battle/objects/searches.h"
#include "battle/objects/sectors.h"
#include "battle/shapes/overlaps.h"
#include "battle/shapes/placement.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/searches.h"
#include "battle/units/carrying.h"
#include "console/image_tables.h"
#include "host/log.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

namespace {

constexpr u32 kBlocks = 1 << kCategoryBlock, kScenery = 1 << kCategoryScenery;

bool is_no_go(Ptr<ShortVector> point) { return eng_ground_kind_at(point) & kNoGoGround; }

}  // namespace

// --- What stands in the way ------------------------------------------------------------------------

Ptr<WorldObject> game_task_find_obstacle(CpuState& cpu, Ptr<Task> task, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                         u32 categories, s32 height, Ptr<WorldObject> ignored) {
    cpu_enter(cpu);
    const Ptr<WorldObject> except = ignored ? ignored : task->mind->goal.get();
    const Ptr<WorldObject> found = eng_find_on_line(cpu, categories, from, to, except, height);
    if (!segment_hit->is_outline) return found;
    eng_follow_met_outline(cpu, from, to);
    return {};
}

Ptr<WorldObject> game_task_object_at(Ptr<Task>, Ptr<Actor> unit, Ptr<ShortVector> point, u32 categories,
                                     Ptr<WorldObject> ignored) {
    *scan_met_bad_ground = 0;
    const auto covers = [&](Ptr<WorldObject> object) {
        if (object == ignored || object == unit || object == unit->carrier) return false;
        return (eng_shape_contains_point(FIELD(object, shape), point, true) & kInsideOnGround) == kInsideOnGround;
    };
    for (const Ptr<Sector> sector : eng_sectors_around(eng_sector_at(point)) | std::views::reverse) {
        for (u32 category = 0; category < std::size(sector->first); ++category) {
            if (!(categories >> category & 1)) continue;
            if (1u << category == kSearchesOutlines) {
                if (!is_no_go(point)) continue;
                *scan_met_bad_ground = 1;
                return {};
            }
            for (Ptr<WorldObject> object = sector->first[category]; object; object = object->next)
                if (covers(object)) return object;
        }
    }
    return {};
}

namespace {

bool has_room(CpuState& cpu, Ptr<Task> task, Ptr<WorldObject> object, Ptr<Point> place, Ptr<Point> target,
              Ptr<WorldObject> ignored) {
    constexpr s32 kHeight = -512;
    if (!eng_pos_in_map(place)) return false;
    const Ptr<WorldObject> between =
        game_task_find_obstacle(cpu, task, place, target, kSearchesOutlines | kScenery | kBlocks, kHeight, ignored);
    if ((between && between != ignored) || segment_hit->is_outline || is_no_go(place)) return false;
    if (game_task_object_at(task, task->mind->unit, place, kScenery, {})) return false;
    const ShapeElsewhere moved(FIELD(object, shape), *place);
    return eng_find_touched_shapes(cpu, kScenery | kBlocks, FIELD(object, shape), true).empty();
}

}  // namespace

// First on the object's side of the target, then behind it, then at the other two.
bool game_task_find_free_place(CpuState& cpu, Ptr<Task> task, Ptr<Point> out, Ptr<WorldObject> object,
                               Ptr<Point> target, s16 margin, Ptr<WorldObject> ignored, Ptr<ShortVector> more_margins) {
    cpu_enter(cpu);
    const s32 margin_x = margin + (more_margins ? more_margins->x : 0);
    const s32 margin_z = margin + (more_margins ? more_margins->z : 0);
    const auto or_one = [](s32 distance) { return distance ? distance : 1; };
    const Vector offset = way(object->position, *target);
    s32 x = or_one(offset.x), z = or_one(offset.z);

    const StackLocal<Point> place(cpu);
    u32 least = ~0u;
    for (u32 side = 0; side < 4; ++side) {
        *place = *target;
        if (std::abs(z) < std::abs(x)) place->x = s16(target->x - (x > 0 ? margin_x : -margin_x));
        else place->z = s16(target->z - (z > 0 ? margin_z : -margin_z));
        const u32 distance = square(way(object->position, *place));
        if (has_room(cpu, task, object, place, target, ignored) && distance < least) {
            least = distance;
            *out = *place;
        }
        if (side == 1) std::swap(x, z);
        else x = -x, z = -z;
    }
    const bool is_found = least != ~0u;
    if (!is_found) *out = *place;
    if (!eng_pos_in_map(out)) eng_pos_clamp_map(out);
    return is_found;
}

// --- The nearest -----------------------------------------------------------------------------------

namespace {

template <class Object, class Search>
Nearest<WorldObject> search(CpuState& cpu, Search nearest, Ptr<ShortVector> point, u32 least, u32 limit) {
    const StackLocal<Ram<Ptr<Object>>> found(cpu);
    const u32 distance = nearest(found, point, least, limit);
    return {*found, distance};
}

constexpr auto nearest_cases = case_table<kGame, 0x800C2670, 7>;  // by category

Nearest<WorldObject> nearest_of(CpuState& cpu, u32 category, Ptr<ShortVector> point, u32 least, u32 limit) {
    enum : u32 {
        kOfBlocks = 0x800CEFD8_case,
        kOfCrates = 0x800CEFF4_case,
        kOfScenery = 0x800CF010_case,
        kOfNothing = 0x800CF024_case
    };
    switch (const u32 which = nearest_cases[category]) {
        case kOfBlocks: return search<Block>(cpu, game_block_nearest, point, least, limit);
        case kOfCrates: return search<Crate>(cpu, eng_crate_nearest, point, least, limit);
        case kOfScenery: return search<Scenery>(cpu, eng_scenery_nearest, point, least, limit);
        default: log_once("nearest", "tasks: no search for category %u (%08X)\n", category, which); [[fallthrough]];
        case kOfNothing: return {};
    }
}

}  // namespace

Ptr<WorldObject> game_task_nearest_of_kinds(CpuState& cpu, Ptr<Task>, Ptr<WorldObject> centre, u32 categories,
                                            u32 least, u32 limit) {
    cpu_enter(cpu);
    constexpr u32 kCategories = 7;
    Nearest<WorldObject> nearest;
    for (u32 category = 0; category < kCategories; ++category) {
        if (!(categories >> category & 1)) continue;
        const auto found = nearest_of(cpu, category, FIELD(centre, position), least, limit);
        if (found.distance < nearest.distance) nearest = found;
    }
    return nearest.object;
}

Ptr<WorldObject> game_task_nearest_in_sectors(Ptr<Task> task, u32 categories) {
    const Ptr<Actor> unit = task->mind->unit;
    if (!unit->sector) return {};
    const auto search = [&](Ptr<Sector> sector) {
        return eng_sector_nearest(sector, categories, FIELD(unit, position));
    };
    Nearest<WorldObject> nearest = search(unit->sector);
    if (nearest.object) return nearest.object;
    for (const Ptr<Sector> sector : eng_sectors_around(unit->sector) | std::views::reverse)
        if (const auto found = search(sector); found.distance < nearest.distance) nearest = found;
    return nearest.object;
}

Ptr<Scenery> game_task_nearest_scenery(Ptr<Task> task, u32 kind_flags) {
    const Ptr<Actor> unit = task->mind->unit;
    if (!unit->sector) return {};
    Nearest<Scenery> nearest;
    eng_sector_nearest_flagged(unit->sector, kind_flags, FIELD(unit, position), nearest);
    if (nearest.object) return nearest.object;
    for (const Ptr<Sector> sector : eng_sectors_around(unit->sector) | std::views::reverse)
        eng_sector_nearest_flagged(sector, kind_flags, FIELD(unit, position), nearest);
    return nearest.object;
}

Ptr<Actor> game_task_find_players_unit(CpuState& cpu, Ptr<Task> task, bool wants_member, bool spares_team) {
    cpu_enter(cpu);
    const Ptr<Actor> seeker = task->mind->unit;
    const Ptr<Team> team = seeker->owner;
    bool has_player = false;
    Nearest<Actor> nearest;
    for (const Ptr<Unit> unit : in_use(unit_pool, first_unit())) {
        if (unit->controller != kControllerPlayer) continue;
        has_player = true;
        if (object_is_hidden_from(cpu, unit, seeker, false)) continue;
        if (unit->state & (kActorIsDead | kActorIsGone)) continue;
        if (wants_member) {
            if (unit->owner == team) return unit;
            continue;
        }
        const Vector offset = way(seeker->position, unit->position);
        const u32 distance = square(offset.x) + square(offset.z);
        if (distance < nearest.distance && !(spares_team && unit->owner == team)) nearest = {unit, distance};
    }
    if (has_player) return nearest.object;
    return eng_nearest_member_of_teams(cpu, seeker, FIELD(team, enemies), FIELD(team, enemy_slots), 1);
}

// --- Blocks ----------------------------------------------------------------------------------------

namespace {

class BlockSearch {
    const Ptr<Actor> unit_;
    std::vector<Ptr<Block>> spared_;
    Nearest<Block> nearest_;

public:
    BlockSearch(Ptr<Actor> unit, bool spares_others) : unit_(unit) {
        if (!spares_others) return;
        const Team& team = *unit->owner;
        for (const Ram<Ptr<Actor>>& member : team.members)
            if (member && member.get() != unit && member->mind.wanted_block)
                spared_.push_back(member->mind.wanted_block);
    }

    void consider(Ptr<Block> block) {
        constexpr u32 kTaken = kObjectIsHeld | kObjectIsCargo | kObjectFalls;
        if (block->size != kOneCell || block->object_flags & kTaken) return;
        if (block->flags & (kBlockDrops | kBlockIsChest) || is_no_go(FIELD(block, position))) return;
        if (std::ranges::count(spared_, block)) return;
        const u32 distance = square(way(unit_->position, block->position));
        if (distance < nearest_.distance) nearest_ = {block, distance};
    }
    Ptr<Block> result() const { return nearest_.object; }
};

// Also those in the bases of others.
void consider_mega_blocks(BlockSearch& search, Ptr<Actor> unit) {
    for (const Ptr<Sector> sector : eng_sectors_around(unit->sector) | std::views::reverse) {
        for (Ptr<Block> block = sector->first[kCategoryBlock].as<Block>(); block; block = block->next.as<Block>()) {
            const bool is_own = block->base_number != kNoBase && game_base_of(block) == unit->owner->base;
            if (block->flags & kBlockIsMega && !is_own) search.consider(block);
        }
    }
}

}  // namespace

Ptr<Block> game_task_nearest_block(Ptr<Task>, Ptr<Actor> unit, bool spares_others, bool prefers_mega,
                                   bool also_prefers_mega) {
    if (eng_unit_carries_block(unit)) return unit->block;
    BlockSearch search(unit, spares_others);
    if (prefers_mega || also_prefers_mega) consider_mega_blocks(search, unit);
    if (search.result()) return search.result();
    for (const Ptr<Block> block : in_use(block_pool, blocks))
        if (block->base_number == kNoBase) search.consider(block);
    return search.result();
}

Ptr<Scenery> building_of(Ptr<Actor> unit) {
    const Ptr<TeamBase> base = unit && unit->owner ? unit->owner->base.get() : Ptr<TeamBase>{};
    return base ? base->building.get() : Ptr<Scenery>{};
}

static const TranslatedFunctions functions(kGame, {
    {0x800CEA48, translated<game_task_find_free_place>},
    {0x800CEF5C, translated<game_task_nearest_of_kinds>},
    {0x800CF080, translated<game_task_find_obstacle>},
    {0x800CF100, translated<game_task_object_at>},
    {0x800D3734, translated<game_task_nearest_block>},
    {0x800DCB34, translated<game_task_nearest_in_sectors>},
    {0x800DCC20, translated<game_task_nearest_scenery>},
    {0x800DCD00, translated<game_task_find_players_unit>},
});
