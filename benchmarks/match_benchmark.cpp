// A frame of a busy battle: 16 units of four computer teams among a garden's things, in four views. Nobody draws what
// the game lists for drawing.
#include "battle/match/match.h"
#include "battle/teams/members.h"
#include "battle/teams/team.h"
#include "battle/units/control.h"
#include "battle/units/unit.h"
#include "game_disc/files/numbers.h"
#include "host/settings.h"
#include "sys/loops.h"
#include "tests/recompiled/match/match_game.h"

#include <benchmark/benchmark.h>

namespace {

struct BusyMatch : MatchGame {
    void TestBody() override {}

    BusyMatch() {
        settings.pgxp = false;  // it is for whoever draws
        set_up = [] {
            match_settings->players = match_settings->teams = 4;
            match_settings->humans = 0;
        };
    }
    void fill_teams() const {
        constexpr u32 kUnits = 16, kByComputer = 2;
        for (u32 team = 0; unit_pool->used < kUnits; team = (team + 1) % 4)
            eng_unit_set_controller(cpu, team_new_unit(cpu, teams + team, kFighter), kByComputer);
    }
    // Runs something once all units know what they want.
    void measure(const std::function<void()>& run) {
        play_match([&](u32 frame) {
            constexpr u32 kBegins = 150;
            if (frame == 0) fill_teams();
            if (frame == kBegins) run();
            return frame < kBegins;
        });
    }
};

void frame_of_a_battle(benchmark::State& state) {
    BusyMatch().measure([&] {
        for (auto _ : state) match_step(cpu_state);
    });
}
constexpr u32 kFrames = 900;  // later somebody may have won
BENCHMARK(frame_of_a_battle)->Unit(benchmark::kMicrosecond)->Iterations(kFrames);

void frame_without_views(benchmark::State& state) {
    BusyMatch().measure([&] {
        for (auto _ : state) eng_modules_update(cpu_state);
    });
}
BENCHMARK(frame_without_views)->Unit(benchmark::kMicrosecond)->Iterations(kFrames);

}  // namespace
