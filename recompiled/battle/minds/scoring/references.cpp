// What leaves measure of the things that a unit has in mind: another unit, a block, a crate, scenery.
#include "battle/blocks/bases.h"
#include "battle/minds/scoring/measures.h"
#include "battle/objects/condition.h"
#include "battle/objects/crates.h"
#include "battle/teams/team.h"
#include "battle/weapons/weapon.h"

namespace {

template <auto reference>
Measured has(Ptr<UnitMind> mind) {
    return bool((*mind).*reference);
}
constexpr auto game_score_has_other_in_mind = has<&UnitMind::other_unit>;
constexpr auto game_score_wants_block = has<&UnitMind::wanted_block>;
constexpr auto game_score_wants_crate = has<&UnitMind::wanted_crate>;
constexpr auto game_score_wants_carrier = has<&UnitMind::wanted_carrier>;
constexpr auto game_score_has_found_crate = has<&UnitMind::found_crate>;
constexpr auto game_score_has_scenery_in_mind = has<&UnitMind::chosen_scenery>;

// --- How far it is ---------------------------------------------------------------------------------

Measured game_score_wanted_crate_distance(Ptr<UnitMind> mind) {
    return mind->wanted_crate ? distance_to(mind->unit, mind->wanted_crate) : 0;
}
Measured game_score_scenery_distance(Ptr<UnitMind> mind) {
    return mind->chosen_scenery ? distance_to(mind->unit, mind->chosen_scenery) : 0;
}
Measured game_score_other_distance(Ptr<UnitMind> mind) {
    return mind->other_unit ? distance_ahead(mind->unit, mind->other_unit) : 0;
}
Measured game_score_attacker_distance(Ptr<UnitMind> mind) {
    if (!mind->attacker) return {};
    return distance_to(mind->unit, mind->attacker);
}
Measured game_score_wanted_block_distance(Ptr<UnitMind> mind) {
    const Ptr<Block> block = mind->wanted_block;
    return block && !block->holder ? distance_to(mind->unit, block) : 0;
}

// --- The other unit --------------------------------------------------------------------------------

Measured game_score_other_health(Ptr<UnitMind> mind) {
    return mind->other_unit ? eng_object_health_percent(mind->other_unit) : 0;
}
Measured game_score_other_weapon_slot(Ptr<UnitMind> mind) {
    const Ptr<Actor> other = mind->other_unit;
    return other && other->weapon ? other->weapon->level_slot : 0;
}
Measured game_score_holder_of_other(Ptr<UnitMind> mind) {
    enum { kFree, kHeldByMe, kHeldByTeam, kHeldByOthers };
    const Ptr<Actor> holder = mind->other_unit ? mind->other_unit->holder.get() : Ptr<Actor>{};
    if (!holder) return kFree;
    if (holder == mind->unit) return kHeldByMe;
    return holder->owner == mind->unit->owner ? kHeldByTeam : kHeldByOthers;
}

// --- The wanted block ------------------------------------------------------------------------------

Measured game_score_wanted_block_kind(Ptr<UnitMind> mind) {
    enum { kNone, kPlain, kMega, kChest };
    if (!mind->wanted_block) return kNone;
    const u32 flags = mind->wanted_block->flags;
    return flags & kBlockIsChest ? kChest : flags & kBlockIsMega ? kMega : kPlain;
}
Measured game_score_wanted_block_state(Ptr<UnitMind> mind) {
    enum { kNone, kLies, kFalls, kIsTaken, kLargeLies, kInOtherBase, kLargeInOtherBase };
    const Ptr<Block> block = mind->wanted_block;
    if (!block) return kNone;
    if (block->carrier || block->holder) return kIsTaken;
    if (block->flags & kBlockDrops || block->object_flags & kObjectFalls) return kFalls;
    const Ptr<TeamBase> base = game_base_of(block);
    const bool is_others = base && base != mind->unit->owner->base;
    if (block->size == kOneCell) return is_others ? kInOtherBase : kLies;
    return is_others ? kLargeInOtherBase : kLargeLies;
}

const TranslatedFunctions functions(kGame, {
    {0x800C75F8, rated<game_score_other_weapon_slot>},
    {0x800C7C98, rated<game_score_attacker_distance>},
    {0x800C8018, rated<game_score_wanted_block_distance>},
    {0x800C83AC, rated<game_score_other_health>},
    {0x800C83F8, rated<game_score_other_weapon_slot>},
    {0x800C843C, rated<game_score_wanted_crate_distance>},
    {0x800C8480, rated<game_score_other_distance>},
    {0x800C8F3C, rated<game_score_wanted_block_state>},
    {0x800C916C, rated<game_score_wants_block>},
    {0x800C9190, rated<game_score_has_other_in_mind>},
    {0x800C91B4, rated<game_score_has_scenery_in_mind>},
    {0x800C91D8, rated<game_score_wants_carrier>},
    {0x800C9268, rated<game_score_wanted_block_kind>},
    {0x800C92C4, rated<game_score_has_found_crate>},
    {0x800C92E8, rated<game_score_scenery_distance>},
    {0x800C9358, rated<game_score_wants_crate>},
    {0x800C9BF8, rated<game_score_holder_of_other>},
});

}  // namespace
