#include "battle/match/outcome_rules.h"

#include "battle/level/records.h"
#include "battle/level/script.h"
#include "battle/level/script_lists.h"
#include "battle/match/battle_end.h"
#include "battle/match/match.h"
#include "battle/objects/pool_statics.h"
#include "battle/teams/start.h"
#include "console/image_tables.h"
#include "game_hooks.h"
#include "host/log.h"
#include "sys/match_settings.h"
#include "sys/players.h"

#include <algorithm>

// --- Memory ----------------------------------------------------------------------------------------

Ptr<OutcomeRule> game_rule_alloc() {
    const u32 slot = eng_pool_alloc(rule_pool);
    if (slot == IndexPool::kNone) return {};
    const Ptr<OutcomeRule> rule = *rules + slot;
    rule->slot = u16(slot);
    return rule;
}

static void game_rule_free(Ptr<OutcomeRule> rule) { eng_pool_free(rule_pool, rule->slot); }

Ptr<OutcomeRule> game_rule_first() {
    const u32 slot = rule_pool->head;
    return slot == IndexPool::kNone ? Ptr<OutcomeRule>{} : *rules + slot;
}

Ptr<OutcomeRule> game_rule_next(Ptr<OutcomeRule> rule) {
    const u32 next = rule ? u32(rule_pool->next[rule->slot]) : IndexPool::kNone;
    return next == IndexPool::kNone ? game_rule_first() : *rules + next;
}

void game_rules_init(u16 capacity) {
    *rule_count = capacity;
    *time_limit_condition = {};
    eng_pool_init(rule_pool, capacity);
}

void game_rules_create(u16 count) {
    const Ptr<OutcomeRule> first = level_records_create<OutcomeRule>(count);
    if (!first) game_rules_init(0);
    *rules = first;
    for (u32 i = 0; first && i < count; ++i) game_rule_construct(first + i);
    *match_is_decided = 0;
}

Ptr<OutcomeRule> game_rule_construct(Ptr<OutcomeRule> rule) {
    rule->kind = kRuleIsEmpty;
    rule->team_count = -1;
    rule->condition_count = rule->award_count = 0;
    rule->needed_level_count = 0;
    rule->message = rule->note = rule->other_message = -1;
    return rule;
}

// Flag 1 gives its record back; that is all.
static void game_rule_destruct(Ptr<OutcomeRule> rule, u32 flags) {
    if (flags & 1) game_rule_free(rule);
}

void game_rule_finish(Ptr<OutcomeRule> rule) { rule->kind = kRuleIsFulfilled; }

std::vector<u32> rule_teams(Ptr<OutcomeRule> rule, u32 all) {
    const bool has_list = rule->team_count != -1;
    std::vector<u32> numbers(has_list ? std::max<s32>(rule->team_count, 0) : all);
    for (u32 i = 0; i < numbers.size(); ++i) numbers[i] = has_list ? u32(FIELD(rule, teams)[i]) : i;
    return numbers;
}

// --- From the script -------------------------------------------------------------------------------

namespace {

void list_first_teams(Ptr<OutcomeRule> rule, u32 count) {
    for (u32 team = 0; team < count; ++team) FIELD(rule, teams)[team] = u16(team);
}

// The player has won every other mission, and mastered it.
bool completes_all_missions(u32 level) {
    const Ptr<PlayerRecord> player = sys_player_current();
    const u32 others = player->levels[kWonLevels] & player->levels[kMasteredLevels];
    return (others | (level < 32 ? 1u << level : 0)) == ~0u;
}

// All players lose when the condition holds.
Ptr<OutcomeRule> make_players_rule(Ptr<AreaCondition> condition) {
    const Ptr<OutcomeRule> rule = condition ? game_rule_alloc() : Ptr<OutcomeRule>{};
    if (!rule) return {};
    game_rule_construct(rule);
    rule->kind = kRuleTeamsLose;
    rule->team_count = s16(match_settings->humans);
    list_first_teams(rule, match_settings->humans);
    rule->condition_count = 1;
    rule->conditions[0] = condition;
    return rule;
}

}  // namespace

Ptr<OutcomeRule> game_rule_read(Ptr<OutcomeRule> rule, Ptr<ScriptRule> data) {
    if (!rule) return rule;
    rule->kind = s32(data->type);
    rule->message = data->message;
    rule->note = data->note;
    rule->other_message = data->other_message;

    using Word = Ram<u32>;  // its low half counts
    ScriptLists lists(data);
    lists.read<Word>(data->conditions, rule->conditions, rule->condition_count, [&](u32 i, u16 number) {
        rule->conditions[i] = *conditions + number;
        return number < *condition_count;
    });
    lists.read<Word>(data->teams, rule->teams, rule->team_count, [&](u32 i, u16 number) {
        rule->teams[i] = u16(team_of_level(number));
        return rule->teams[i] < kMostTeams;
    });
    if (data->teams <= 0) list_first_teams(rule, *level_teams);
    if (data->teams < 0) rule->team_count = -1;
    lists.read<Word>(data->awards, rule->awards, rule->award_count, [&](u32 i, u16 number) {
        rule->awards[i] = number;
        return true;
    });
    const s32 levels = std::min<s32>(data->levels, std::size(rule->needed_levels));
    lists.read<Word>(levels, rule->needed_levels, rule->needed_level_count, [&](u32 i, u16 number) {
        rule->needed_levels[i] = u8(number);
        return true;
    });

    const u32 level = match_settings->level;
    if (match_settings->type == kMatchStory && rule->kind == kRuleSurvivorsWin && completes_all_missions(level))
        rule->message = level == kLevelOfGiant ? 55 : 56;
    return rule;
}

void game_rules_add_for_players(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kNobodyIsThere = 0;
    constexpr s8 kMissionHasFailed = 52;
    const Ptr<OutcomeRule> rule = make_players_rule(eng_condition_on_players(cpu, kNobodyIsThere, 0));
    if (rule && match_settings->type == kMatchStory) rule->other_message = kMissionHasFailed;
}

void game_rules_set_time_limit(CpuState& cpu, Ptr<LevelHeader> header, u16 counted) {
    cpu_enter(cpu);
    constexpr u32 kTimeIsUp = 2;
    s32 milliseconds = header->time_limit;
    if (match_settings->is_mission) match_settings->time_limit = s16(u32(milliseconds) * kFramesPerSecond / 1000);
    else if (match_settings->time_limit >= 0) milliseconds = match_settings->time_limit * 1000 / kFramesPerSecond;

    const Ptr<AreaCondition> limit = eng_condition_on_timer(cpu, kTimeIsUp, milliseconds);
    *time_limit_condition = limit;
    if (match_settings->score_limit < 0) match_settings->countdown = match_settings->time_limit;
    else if (limit && limit->area) limit->area->flags &= ~kAreaTimerRuns;
    if (counted) *counted_rules = counted;
    else make_players_rule(limit);
}

// --- Timers ----------------------------------------------------------------------------------------

namespace {

void end_timer(Ptr<Area> area) {
    if (area && area->kind == kAreaTimer) area->count = 0;
}
void meet(Ptr<AreaCondition> condition) {
    condition->is_met = 1;
    end_timer(condition->area);
    end_timer(condition->other_area);
}

template <class Act>
void for_each_condition(Ptr<OutcomeRule> rule, Act act) {
    for (u32 i = 0; i < rule->condition_count; ++i) act(rule->conditions[i]);
}

}  // namespace

// Ends the time when a team has enough points; counts it down otherwise.
static void game_rules_watch_score_limit() {
    const Ptr<AreaCondition> limit = *time_limit_condition;
    const s32 enough = match_settings->score_limit;
    if (match_settings->type == kMatchStory || enough < 0 || !limit) return;
    for (u32 team = 0; team < *level_teams; ++team)
        if (teams[team].score >= enough) return meet(limit);
    if (const Ptr<Area> timer = limit->area; timer && timer->count) timer->count -= 1;
}

bool game_time_is_up() {
    const Ptr<AreaCondition> limit = *time_limit_condition;
    return limit && eng_condition_holds(limit);
}

void game_rule_restart_timers(Ptr<OutcomeRule> rule) {
    for_each_condition(rule, [](Ptr<AreaCondition> condition) { end_timer(condition->area); });
}

void game_rule_force(Ptr<OutcomeRule> rule) {
    const s32 kind = rule->kind;
    const bool is_for_all = rule->team_count == -1;
    const bool has_first_team = std::ranges::count(rule_teams(rule), 0u) > 0;
    if (kind == kRuleOfObjective) {
        game_rule_finish(rule);
    } else if (kind == kRuleTeamsLose) {
        if (has_first_team) return;
    } else if (kind == kRuleSurvivorsWin) {
        if (!has_first_team) return;
        if (is_for_all) rule->team_count = 1;
    } else {
        return;
    }
    for_each_condition(rule, meet);
}

// --- Frames ----------------------------------------------------------------------------------------

namespace {

u32 units_in_play(u32 team) { return teams[team].has_lost ? 0 : u32(teams[team].member_slots.used); }

bool has_units(Ptr<OutcomeRule> rule) {
    return std::ranges::any_of(rule_teams(rule), [](u32 team) { return units_in_play(team) > 0; });
}

bool conditions_hold(Ptr<OutcomeRule> rule) {
    for (u32 i = 0; i < rule->condition_count; ++i)
        if (!eng_condition_holds(rule->conditions[i])) return false;
    return true;
}

void carry_out(CpuState& cpu, Ptr<OutcomeRule> rule) {
    constexpr auto kCases = case_table<kGame, 0x800C40C4, 11>;
    constexpr u32 kFirstKind = 5, kKinds = 11;
    const u32 number = u32(rule->kind) - kFirstKind;
    if (number >= kKinds) return;
    switch (const u32 outcome = kCases[number]) {
        case 0x800EE688_case:
            if (game_time_is_up()) game_rule_decide_by_points(cpu, rule);
            return;
        case 0x800EE6A8_case:
            game_rule_end_battle(cpu, rule);
            game_mission_result_store(cpu, rule);
            return;
        case 0x800EE6C0_case: return game_rule_finish(rule);
        case 0x800EE6C8_case: return;
        default: log_once("outcome", "rules: no outcome %08X\n", outcome);
    }
}

}  // namespace

// Whether no player has a unit left.
static bool game_players_have_no_units() {
    for (u32 team = 0; team < match_settings->humans; ++team)
        if (units_in_play(team)) return false;
    return true;
}

// When all conditions of the rule hold, does what its kind says.
static void game_rule_update(CpuState& cpu, Ptr<OutcomeRule> rule) {
    cpu_enter(cpu);
    if (six_battle_goes_on(cpu, rule) || rule->kind == kRuleIsFulfilled) return;
    const bool is_over_anyway = match_settings->type == kMatchDeathmatch && game_players_have_no_units();
    if (!is_over_anyway && !conditions_hold(rule)) return;
    if (rule->kind == kRuleTeamsLose || rule->kind == kRuleWithoutUnits || has_units(rule)) carry_out(cpu, rule);
}

void game_rules_update(CpuState& cpu) {
    cpu_enter(cpu);
    if (!*rule_count || *match_is_decided) return;
    game_rules_watch_score_limit();
    for (const Ptr<OutcomeRule> rule : in_use(rule_pool, rules->get())) {
        if (*match_is_decided) return;
        game_rule_update(cpu, rule);
    }
}

void game_rules_look_last(CpuState& cpu) {
    cpu_enter(cpu);
    for (const Ptr<OutcomeRule> rule : in_use(rule_pool, rules->get()))
        if (rule->kind == kRuleOfObjective) game_rule_update(cpu, rule);
}

static const TranslatedFunctions functions(kGame, {
    {0x800ED95C, translated<game_rule_alloc>},
    {0x800ED9AC, translated<game_rule_free>},
    {0x800ED9D4, translated<game_rule_first>},
    {0x800EDA10, translated<game_rule_next>},
    {0x800EDA7C, translated<game_rules_create>},
    {0x800EDB3C, translated<game_rules_init>},
    {0x800EDB74, translated<game_rules_update>},
    {0x800EDC50, translated<game_rules_look_last>},
    {0x800EDCF8, translated<game_rules_watch_score_limit>},
    {0x800EDDFC, translated<game_time_is_up>},
    {0x800EE148, translated<pool_statics<rule_pool>>},
    {0x800EE18C, construct_statics<pool_statics<rule_pool>>},
    {0x800EE1B0, destroy_statics<pool_statics<rule_pool>>},
    {0x800EE1D4, translated<game_rule_construct>},
    {0x800EE204, translated<game_rule_destruct>},
    {0x800EE22C, translated<game_rule_read>},
    {0x800EE51C, translated<game_rule_update>},
    {0x800EEDB4, translated<game_rule_force>},
    {0x800EEF10, translated<game_rule_restart_timers>},
    {0x800EF374, translated<game_rules_add_for_players>},
    {0x800EF430, translated<game_rules_set_time_limit>},
    {0x800EF5B0, translated<game_rule_finish>},
    {0x800EFDEC, translated<game_players_have_no_units>},
});
