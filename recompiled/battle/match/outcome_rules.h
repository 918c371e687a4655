// The rules that end a battle, in the order in which they are looked at.
#pragma once
#include "battle/areas/area.h"
#include "battle/teams/team.h"

#include <vector>

struct LevelHeader;
struct ScriptRule;

enum OutcomeRuleKind : s32 {
    kRuleIsEmpty = -1,
    kRuleSurvivorsWin = 5,  // those of its teams that have units; all others lose
    kRuleTeamsLose = 6,     // its teams; the others win if they have units
    kRuleOfObjective = 13,  // of a mission: looked at once more when the battle ends
    kRuleMostPointsWin = 14,
    kRuleWithoutUnits = 15,  // looked at also when its teams have none left
    kRuleIsFulfilled = 17
};
// A way to win or lose a battle: when its conditions hold, its kind decides what happens
struct OutcomeRule {
    Ram<u16> slot;  // in rule_pool
    Ram<u16> unused;
    Ram<s32> kind;                           // an OutcomeRuleKind
    Ram<u16> condition_count;                // at most 10
    Ram<s16> team_count;                     // -1: all teams, whatever the list says
    Ram<Ptr<AreaCondition>> conditions[10];  // all must hold
    Ram<u16> teams[4];                       // numbers; those of six players run into awards
    Ram<u16> awards[4];                      // bits of the player's unlocked words, 0 to 63
    Ram<u16> award_count;                    // at most 4
    Ram<s8> message;                         // for the winners of kind 5, text 223 + it; -1 none
    Ram<s8> note;                            // that the ROT screen shows then; -1 none
    Ram<s8> other_message;                   // for the other kinds, text 223 + it; -1 none
    Ram<u8> needed_levels[7];                // that must be won before it gives awards
    Ram<u32> needed_level_count;             // at most 7
};
static_assert(sizeof(OutcomeRule) == 84);

inline constexpr Ptr<IndexPool> rule_pool{0x80117344};          // as many slots as the level has rules
inline constexpr Ptr<Ram<Ptr<OutcomeRule>>> rules{0x8011735C};  // first record
inline constexpr Ptr<Ram<u16>> rule_count{0x80117360};          // 0: nothing decides the battle
// outcome rules of the level that count. Not 0: the HUD shows the teams' numbers
inline constexpr Ptr<Ram<u16>> counted_rules{0x80117362};
inline constexpr Ptr<Ram<u32>> match_is_decided{0x80117364};  // set to the tutorial word at level start
inline constexpr Ptr<Ram<Ptr<AreaCondition>>> time_limit_condition{0x80117368};  // 0 none

// Takes a record for a rule; there is always room.
Ptr<OutcomeRule> game_rule_alloc();
// The newest rule. Null: there is none.
Ptr<OutcomeRule> game_rule_first();
// The next rule; after the last the first again.
Ptr<OutcomeRule> game_rule_next(Ptr<OutcomeRule> rule);
// Takes memory for the level's rules; nothing is decided yet.
void game_rules_create(u16 count);
// Sets up the pool of rules.
void game_rules_init(u16 capacity);
// Makes an empty rule for all teams.
Ptr<OutcomeRule> game_rule_construct(Ptr<OutcomeRule> record);
// Fills a rule from the level's script.
Ptr<OutcomeRule> game_rule_read(Ptr<OutcomeRule> rule, Ptr<ScriptRule> data);
// Makes the rule that players without units have lost.
void game_rules_add_for_players(CpuState&);
// Sets the time limit; without counted rules makes one for it.
void game_rules_set_time_limit(CpuState&, Ptr<LevelHeader> header, u16 counted_rules);
// The rule is fulfilled and rests.
void game_rule_finish(Ptr<OutcomeRule> rule);
// The numbers of its teams; `all`: how many a rule for all teams has.
std::vector<u32> rule_teams(Ptr<OutcomeRule> rule, u32 all = *level_teams);

// --- Frames ----------------------------------------------------------------------------------------
// A frame of all rules, until one decides the battle.
void game_rules_update(CpuState&);
// A last look at the rules of kind 13 when the battle ends.
void game_rules_look_last(CpuState&);
// Whether the time is up.
bool game_time_is_up();
// Fulfils a rule that makes team 0 win: a cheat.
void game_rule_force(Ptr<OutcomeRule> rule);
// Starts the rule's timers anew: a cheat.
void game_rule_restart_timers(Ptr<OutcomeRule> rule);
