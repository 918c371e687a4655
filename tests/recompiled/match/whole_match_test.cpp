// Some minutes of four teams, in which everything happens that a battle is made of.
#include "battle/match/match.h"
#include "battle/teams/statistics.h"
#include "tests/recompiled/match/match_game.h"

#include <array>

namespace {

using WholeMatch = MatchGame;

u32 of_all_teams(Ram<u16> TeamStatistics::*counter) {
    u32 sum = 0;
    for (u32 team = 0; team < 4; ++team) sum += first_team_statistics()[team].*counter;
    return sum;
}

// The player comes for one enemy after the other; everybody else does as the computer thinks.
TEST_F(WholeMatch, IsWonByWhoIsLeft) {
    constexpr u32 kTeams = 4, kWon = 5;
    set_up = [] { match_settings->teams = kTeams; };
    std::array<u32, kTeams> units{};
    u32 newcomers = 0;
    const u32 result = play_match([&](u32 frame) {
        for (u32 team = 0; team < kTeams; ++team) {
            const u32 now = teams[team].member_slots.used;
            newcomers += frame > 0 && now > units[team];
            units[team] = now;
        }
        attack_nearest(frame);
        return frame < 9000;
    });
    EXPECT_EQ(result, kWon);
    EXPECT_EQ(match_outcome->teams[0], 0);
    EXPECT_GE(of_all_teams(&TeamStatistics::losses), 9u);
    EXPECT_GE(of_all_teams(&TeamStatistics::blocks_placed), 3u);
    EXPECT_GT(of_all_teams(&TeamStatistics::ground_rides), 0u);
    EXPECT_GT(newcomers, 0u);
}

}  // namespace
