#include "battle/units/voices.h"

#include "battle/match/match.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_objects.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

struct Voices : UnitFixture {
    const Ptr<Unit> unit = make_unit();

    Voices() {
        match_settings->teams = 2;
        sys_snd_state_reset();
    }
};

TEST_F(Voices, SayEachLineOfATeamOnceBeforeTheyBeginAnew) {
    for (const u32 team : {0u, 3u, 4u, 5u}) {
        teams->number = team;
        for (s16 line = 0; line < 20; ++line) recorded.insert(line);
        for (int round = 0; round < 3; ++round) {
            said.clear();
            for (int i = 0; i < 5; ++i) eng_unit_say_line(cpu, unit);
            const std::set<s16> lines(said.begin(), said.end());
            EXPECT_EQ(lines.size(), 5u) << team;
            EXPECT_GE(*lines.rbegin(), kSaysOfSide);
        }
    }
    EXPECT_FALSE(sounds->plays_centred) << "which lies behind the four teams' places";
}

TEST_F(Voices, WaitUntilTheLastLineIsOver) {
    recorded = {1, 2, 3, 4};
    eng_unit_say_line(cpu, unit);
    voice->pitch = 7;
    said.clear();
    eng_unit_say_line(cpu, unit);
    EXPECT_TRUE(said.empty());
    ++voice->start_number;
    eng_unit_say_line(cpu, unit);
    EXPECT_FALSE(said.empty()) << "another sound has the voice";
}

TEST_F(Voices, ChatterAfterElevenTicksAtTheEarliest) {
    recorded = {1};
    match_clock->frames = 11 * 32;
    eng_unit_chatter(cpu, unit, 0, 0);
    EXPECT_TRUE(said.empty());
    match_clock->frames = 19 * 32;
    eng_unit_chatter(cpu, unit, 0, 0);
    EXPECT_FALSE(said.empty());
    EXPECT_EQ(teams->last_chatter, 19);
}

TEST_F(Voices, CryAtMostEverySixSeconds) {
    recorded = {44, 45, 46};
    u32 cries = 0;
    for (sounds->second = 100; sounds->second < 130; ++sounds->second) {
        said.clear();
        eng_unit_cry_when_hurt(cpu, unit, 0);
        cries += u32(said.size());
    }
    EXPECT_EQ(cries, 5u);
}

TEST_F(Voices, BoastByWhatKilled) {
    for (u8 kind = 0; kind < 7; ++kind) eng_unit_boast_of_kill(cpu, unit, kind, 0);
    EXPECT_EQ(said, (std::vector<s16>{14, 0, 15, 0, 16, 0, 17, 0, 18, 0, 19, 0, 0}));
}

}  // namespace
