#include "battle/teams/statistics.h"

#include "battle/units/control.h"
#include "game_hooks.h"
#include "sys/match_settings.h"
#include "sys/options.h"

#include <algorithm>

// --- During the battle -----------------------------------------------------------------------------

// Null: there is no such team among those that play.
static Ptr<Ram<u16>> kills_of(u32 killer, u32 victim) {
    const Ptr<TeamStatistics> team = first_team_statistics() + killer;
    return victim < std::size(team->kills) ? FIELD(team, kills) + victim : six_kills(killer, victim);
}

void eng_statistics_add(Ptr<Team> team, u32 counter, s32 amount) {
    if (!team || team->number >= most_players()) return;
    const Ptr<TeamStatistics> statistics = first_team_statistics() + team->number;
    Ram<u16>& count = FIELD(statistics, ammunition)[counter];
    if (counter == kCountsOldestUnit) count = u16(std::max<s32>(count, amount));
    else count += amount;
}

void eng_statistics_count_loss(CpuState& cpu, Ptr<Actor> lost, Ptr<Team> destroyer) {
    cpu_enter(cpu);
    eng_statistics_add(lost->owner, kCountsLosses, 1);
    if (!destroyer) return;
    const u32 detail = object_detail(cpu, lost);
    if (detail != kDetailUnit)
        return eng_statistics_add(destroyer, detail == kDetailLargeUnit ? kCountsLargeUnits : kCountsOthersKilled, 1);

    const u32 victim = lost->owner->number, killer = destroyer->number;
    if (killer >= most_players()) return;
    if (const Ptr<Ram<u16>> kills = kills_of(killer, victim < most_players() ? victim : 0)) *kills += 1;
}

void eng_statistics_count_scenery(Ptr<Team> team, Ptr<Scenery> scenery) {
    eng_statistics_add(team, scenery->flags & kSceneryIsBuilding ? kCountsBuildings : kCountsScenery, 1);
}

void eng_statistics_count_order(Ptr<Team> team, u32 order) {
    const OrderKind kind = kind_of_order(order);
    if (kind == OrderKind::special) return;
    eng_statistics_add(team, kind == OrderKind::friendly ? kCountsFriendlyOrders : kCountsOtherOrders, 1);
}

void eng_statistics_clear() {
    six_clear_kills();
    for (u32 team = 0; team < most_players(); ++team) {
        const Ptr<TeamStatistics> statistics = first_team_statistics() + team;
        for (u32 i = 0; i <= kCountsOwnHits; ++i) FIELD(statistics, ammunition)[i] = 0;
        for (Ram<u16>& kills : statistics->kills) kills = 0;
        for (Ram<s16>& award : statistics->awards) award = -1;
    }
}

// --- At its end ------------------------------------------------------------------------------------

namespace {

constexpr u32 kCategories = 11;

struct Scores {
    s32 of[kCategories][kMostTeams] = {};
};

void rate(Scores& scores, u32 team, u32 teams) {
    const Ptr<TeamStatistics> statistics = first_team_statistics() + team;
    s32 own_kills = 0, others = 0;
    for (u32 victim = 0; victim < teams; ++victim) {
        const Ptr<Ram<u16>> kills = kills_of(team, victim);
        if (kills) (victim == team ? own_kills : others) += *kills;
    }
    const TeamStatistics& s = *statistics;
    const s32 clumsiness = 400 * s.own_hits + 2000 * own_kills;
    const s32 by_category[kCategories] = {
        clumsiness,
        8 * s.loose_blocks_broken + 30 * s.oldest_unit - clumsiness / 2,
        1800 * others - 6000 * s.losses,
        200 * s.blocks_placed + 90 * s.loose_blocks_broken,
        s.ammunition + 1000 * (own_kills + others) + 600 * s.losses + 800 * (s.large_units_killed + s.others_killed),
        3000 * s.large_units_killed,
        5000 + 1000 * s.friendly_orders - 1000 * s.other_orders - 2000 * others,
        500 * s.other_orders - 500 * s.friendly_orders + 1000 * others,
        700 * s.scenery_broken + 2500 * s.buildings_broken,
        40 * s.ground_rides,
        40 * s.special_rides,
    };
    for (u32 category = 0; category < kCategories; ++category) scores.of[category][team] = by_category[category];
}

// The best score of all goes to its team, and no other team gets an award of that category.
void give_award(Scores& scores, u32 teams) {
    s32 best = 5000;
    u32 best_category = kCategories, best_team = 0;
    for (u32 category = 0; category < kCategories; ++category) {
        for (u32 team = 0; team < teams; ++team) {
            if (scores.of[category][team] <= best) continue;
            best = scores.of[category][team];
            best_category = category;
            best_team = team;
        }
    }
    if (best_category == kCategories) return;
    std::ranges::fill(scores.of[best_category], 0);
    for (Ram<s16>& award : first_team_statistics()[best_team].awards) {
        if (award != -1) continue;
        award = s16(best_category);
        return;
    }
}

}  // namespace

void eng_statistics_give_awards(u32 teams) {
    constexpr u32 kAwards = 3;
    if (teams < 2 || match_settings->type == kMatchStory) return;
    teams = std::min(teams, most_players());
    Scores scores;
    for (u32 team = 0; team < teams; ++team) {
        for (Ram<s16>& award : first_team_statistics()[team].awards) award = -1;
        rate(scores, team, teams);
    }
    for (u32 i = 0; i < kAwards; ++i) give_award(scores, teams);
}

static const TranslatedFunctions functions(kEng, {
    {0x80078330, translated<eng_statistics_count_loss>},
    {0x80078480, translated<eng_statistics_count_scenery>},
    {0x800784C8, translated<eng_statistics_add>},
    {0x80078570, translated<eng_statistics_count_order>},
    {0x80078600, translated<eng_statistics_give_awards>},
    {0x80078D0C, translated<eng_statistics_clear>},
});
