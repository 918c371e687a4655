// What leaves measure of a unit's team and its base.
#include "battle/areas/areas.h"
#include "battle/blocks/bases.h"
#include "battle/match/match.h"
#include "battle/minds/scoring/measures.h"
#include "battle/objects/condition.h"
#include "battle/objects/scenery.h"
#include "battle/teams/members.h"
#include "battle/teams/searches.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <ranges>

namespace {

Ptr<Team> team_of(Ptr<UnitMind> mind) { return mind->unit->owner; }

// --- Members -----------------------------------------------------------------------------------------

Measured game_score_team_size(Ptr<UnitMind> mind) { return team_of(mind)->member_slots.used; }
Measured game_score_members_with_same_order(Ptr<UnitMind> mind) {
    u32 count = 0;
    for (const Ptr<Actor> member : members_of(team_of(mind))) count += member->mind.order == mind->order;
    return count;
}
Measured game_score_members_of_players(Ptr<UnitMind> mind) {
    u32 count = 0;
    for (const Ptr<Actor> member : members_of(team_of(mind))) count += member->controller == kControllerPlayer;
    return count;
}
Measured game_score_nearest_enemy_distance(CpuState& cpu, Ptr<UnitMind> mind) {
    constexpr s32 kOfAnyKind = -1;
    const Ptr<Team> team = team_of(mind);
    const Ptr<Actor> enemy =
        eng_nearest_member_of_teams(cpu, mind->unit, FIELD(team, enemies), FIELD(team, enemy_slots), kOfAnyKind);
    return enemy ? distance_ahead(mind->unit, enemy) : 0;
}

// --- What it builds ----------------------------------------------------------------------------------

Measured game_score_building_item(Ptr<UnitMind> mind) { return team_of(mind)->building_item; }
Measured game_score_team_builds_freely(Ptr<UnitMind> mind) { return team_of(mind)->builds_freely; }
Measured game_score_base_has_no_cell(CpuState& cpu, Ptr<UnitMind> mind) {
    return team_of(mind)->building_item && eng_team_next_build_cell(cpu, team_of(mind)) == -1;
}
Measured game_score_is_builder(Ptr<UnitMind> mind) {  // becomes the builder if there is none
    const Ptr<Team> team = team_of(mind);
    if (!team->builder) team->builder = mind->unit;
    return team->builder == mind->unit;
}

// --- Its base ----------------------------------------------------------------------------------------

Measured game_score_base_distance(CpuState& cpu, Ptr<UnitMind> mind) {
    const StackLocal<Point> middle(cpu);
    if (const Ptr<TeamBase> base = team_of(mind)->base) game_base_cell_centre(base, middle, kMiddleCell);
    return s32(ground_distance_squared(mind->unit->position, *middle));
}
Measured game_score_base_health(Ptr<UnitMind> mind) {
    if (match_settings->is_tutorial) return 100;
    const Ptr<TeamBase> base = team_of(mind)->base;
    return base && base->building ? eng_object_health_percent(base->building) : 0;
}
Measured game_score_time_since_block_came(Ptr<UnitMind> mind) {  // since a block came in
    const Ptr<TeamBase> base = team_of(mind)->base;
    return base ? match_clock->milliseconds - base->last_entered : 0;
}
Measured game_score_time_since_base_attacked(Ptr<UnitMind> mind) {  // since it was attacked
    const Ptr<TeamBase> base = team_of(mind)->base;
    if (!base || !base->last_attacked) return {};
    return match_clock->milliseconds - base->last_attacked;
}
Measured game_score_base_spare_score(Ptr<UnitMind> mind) {
    const Ptr<TeamBase> base = team_of(mind)->base;
    return base ? base->spare_score : 0;
}
Measured game_score_base_has_mega_block(Ptr<UnitMind> mind) {
    const Ptr<TeamBase> base = team_of(mind)->base;
    return base && game_base_has_mega_block(base);
}

// --- What others capture from it ---------------------------------------------------------------------

Measured game_score_prize_is_in_goal(Ptr<UnitMind> mind) {
    const Ptr<Team> team = team_of(mind);
    const Ptr<Actor> prize = eng_team_prize(team);
    if (!prize) return 1;
    return std::ranges::any_of(areas_at(FIELD(prize, position)), [&](Ptr<Area> area) {
        return area->kind == kAreaGoal && area->owner == s32(team->number);
    });
}
Measured game_score_holder_of_prize(Ptr<UnitMind> mind) {
    enum { kFree, kHeldByMe, kHeldByOthers };
    const Ptr<Actor> prize = eng_team_prize(team_of(mind));
    return !prize || !prize->holder ? kFree : prize->holder == mind->unit ? kHeldByMe : kHeldByOthers;
}

const TranslatedFunctions functions(kGame, {
    {0x800C79F0, rated<game_score_base_distance>},
    {0x800C7A64, rated<game_score_nearest_enemy_distance>},
    {0x800C7F5C, rated<game_score_building_item>},
    {0x800C7F90, rated<game_score_team_size>},
    {0x800C7FC4, rated<game_score_base_has_no_cell>},
    {0x800C81B4, rated<game_score_is_builder>},
    {0x800C8258, rated<game_score_base_health>},
    {0x800C8318, rated<game_score_time_since_block_came>},
    {0x800C8370, rated<game_score_base_spare_score>},
    {0x800C8CE0, rated<game_score_members_with_same_order>},
    {0x800C8D74, rated<game_score_time_since_base_attacked>},
    {0x800C8DD4, rated<game_score_members_of_players>},
    {0x800C8F08, rated<game_score_team_builds_freely>},
    {0x800C9224, rated<game_score_base_has_mega_block>},
    {0x800C9C78, rated<game_score_prize_is_in_goal>},
    {0x800C9D2C, rated<game_score_holder_of_prize>},
});

}  // namespace
