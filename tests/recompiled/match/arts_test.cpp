// What only some kinds of figures can do, by the pad of who plays them.
#include "battle/ground/queries.h"
#include "battle/match/player.h"
#include "battle/objects/pools.h"
#include "battle/teams/members.h"
#include "battle/teams/team.h"
#include "battle/units/control.h"
#include "battle/units/unit.h"
#include "battle/units/unit_type.h"
#include "game_disc/files/journey/journey.h"
#include "game_disc/files/numbers.h"
#include "tests/recompiled/match/match_game.h"

namespace {

struct Arts : MatchGame {
    // Plays this kind of figure; an enemy stands in front of it until he is hurt or held. False: it never comes to what
    // is waited for.
    using Act = std::function<bool(u32 frame, Ptr<Unit> own, Ptr<Unit> enemy)>;  // true: it has
    bool play_until(u16 level, UnitKindNumber kind, const Act& act) {
        constexpr u32 kBegins = 60, kLongest = 400;
        constexpr s16 kReach = 260, kEast = 1024;
        set_up = [=] { match_settings->level = level; };
        u32 frames = 0;
        bool has_come = false;
        play_match([&](u32 frame) {
            const Ptr<Unit> own = first_player()->unit;
            const bool is_it = frames > 0 || (frame >= kBegins && own && own->type->number == kind);
            if (!is_it) return press(frame, frame < kBegins ? u16(0) : u16(kPadTriangle)), frame < kLongest;
            const Ptr<Unit> enemy = only_enemy();
            if (frames == 0) own->heading = own->wanted_heading = kEast;
            if (enemy->damage == 0 && !own->partner)
                enemy->position.set(s16(own->position.x + kReach), own->position.y, own->position.z);
            has_come = act(frames++, own, enemy);
            return !has_come && frame < kLongest;
        });
        return has_come;
    }
    static void press(u32 frame, u16 button) { hold(frame % 8 < 4 ? button : u16(0)); }
};

TEST_F(Arts, WhomTheMalletStrikesFliesFar) {
    EXPECT_TRUE(play_until(kGarden, kMallet, [](u32 frame, Ptr<Unit> own, Ptr<Unit> enemy) {
        press(frame, kPadSquare);
        return frame < 30 && enemy->position.x > own->position.x + 1200;
    }));
}

TEST_F(Arts, BellowsPumpUpWhomTheyHoldUntilHeFloats) {
    bool is_full = false;
    EXPECT_TRUE(play_until(kTeaForSix, kBellows, [&](u32 frame, Ptr<Unit> own, Ptr<Unit> enemy) {
        constexpr u16 kFull = 4096;
        is_full |= enemy->inflation == kFull;
        press(frame, own->partner && !is_full ? kPadCircle : kPadSquare);  // which lets go in the end
        return is_full && !own->partner && enemy->position.y < own->position.y - 600;
    }));
}

TEST_F(Arts, WhomTheWhirlStrikesTurnsRound) {
    u32 turns = 0;
    u16 last = 0;
    EXPECT_TRUE(play_until(kWideLawn, kWhirl, [&](u32 frame, Ptr<Unit>, Ptr<Unit> enemy) {
        press(frame, kPadSquare);
        turns += enemy->heading < last;
        last = enemy->heading;
        return turns > 3;
    }));
}

TEST_F(Arts, AMagpieThatKeepsQuietIsNotSeen) {
    EXPECT_TRUE(play_until(kWinterGarden, kMagpie, [this](u32, Ptr<Unit> own, Ptr<Unit> enemy) {
        hold(0);
        return object_is_hidden_from(cpu, own, enemy, false);
    }));
}

TEST_F(Arts, TheThistleLeapsHighAndTheMightyOneStaysThere) {
    constexpr s32 kHouse = 900;
    u32 in_air = 0;
    s32 highest = 0;
    EXPECT_TRUE(play_until(kTwoBeacons, kThistle, [&](u32, Ptr<Unit> own, Ptr<Unit>) {
        hold(kPadCross);
        const s32 height = eng_ground_height(FIELD(own, position)) - own->position.y;
        highest = std::max(highest, height);
        if (highest > kHouse) own->type = unit_types[kMegaThistle];
        in_air = height > 0 ? in_air + 1 : 0;
        return in_air > 150;
    }));
    EXPECT_GT(highest, kHouse);
}

TEST_F(Arts, ComputersUseThemToo) {
    set_up = [] {
        match_settings->level = kTeaForSix;
        match_settings->teams = 4;
        for (u32 i = 1; i < 4; ++i) match_settings->player_state[i] = 1;
    };
    bool is_pumped_up = false;
    play_match([&](u32 frame) {
        for (const Ptr<Unit> unit : in_use(unit_pool, first_unit())) is_pumped_up |= unit->inflation > 0;
        return !is_pumped_up && frame < 3000;
    });
    EXPECT_TRUE(is_pumped_up);
}

TEST_F(Arts, BellowsOfTheComputerPumpOnUntilTheNextHitBurstsTheirCatch) {
    constexpr u32 kMeet = 80, kLongest = 400;
    set_up = [] { match_settings->level = kTeaForSix; };
    Ptr<Unit> bellows{};
    u16 inflation = 0;
    play_match([&](u32 frame) {
        const Ptr<Unit> own = first_player()->unit;
        only_enemy();
        if (frame < kMeet) return true;
        if (frame == kMeet) {
            bellows = team_new_unit(cpu, teams + 1, kBellows);
            eng_unit_set_controller(cpu, bellows, kControllerComputer);
            bellows->position.set(s16(own->position.x + 600), own->position.y, own->position.z);
        }
        bellows->state &= ~kActorIsBusy;
        inflation = own->inflation;
        return inflation <= kBurstingInflation && frame < kLongest;
    });
    EXPECT_GT(inflation, kBurstingInflation);
}

}  // namespace
