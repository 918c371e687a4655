// On the wide lawn dandelions wait beside the beacons, for whoever wants to fly.
#include "battle/map_objects/map_object.h"
#include "battle/match/player.h"
#include "battle/objects/pools.h"
#include "battle/units/unit.h"
#include "battle/weapons/shot.h"
#include "game_disc/files/numbers.h"
#include "tests/recompiled/match/match_game.h"

namespace {

using Balloons = MatchGame;

Ptr<Vehicle> first_balloon() {
    for (const Ptr<MapObject> object : in_use<MapObject>(map_object_pool, *map_object_records, *map_object_size))
        if (object->type_number == kBalloon) return object.as<Vehicle>();
    return {};
}

bool is_attacked_from(s16 height) {
    for (const Ptr<Shot> shot : in_use<Shot>(shot_pool, *shots)) {
        if (!shot->type || shot->type->number != kSeed || !shot->target || !shot->owner) continue;
        if (shot->owner.as<MapObject>()->driver && shot->owner->position.y < height) return true;
    }
    return false;
}

TEST_F(Balloons, AreFlownByPlayersAndTheComputer) {
    constexpr s16 kHigh = -900;
    constexpr u32 kBoards = 60, kGetsOut = 330, kStands = 360;
    constexpr struct {
        u32 until;
        u16 buttons;
    } kFlight[] = {{kBoards, 0},      {64, kPadCircle},
                   {70, 0},           {74, kPadCross},
                   {150, 0},  // rises
                   {240, kPadCross},  {kGetsOut, kPadCross | kPadUp},
                   {334, kPadCircle}, {~0u, 0}};
    set_up = [] {
        match_settings->teams = 4;
        match_settings->level = kWideLawn;
        match_settings->script = kLastOneWinsOnLawn;
        for (u32 i = 1; i < 4; ++i) match_settings->player_state[i] = 1;
    };
    bool has_risen = false, has_landed = false, computer_attacks = false;
    s32 way = 0;
    play_match([&](u32 frame) {
        const Ptr<Unit> own = first_player()->unit;
        const Ptr<Vehicle> balloon = first_balloon();
        if (!own || !balloon) return false;
        own->damage = 0;
        if (frame < kBoards) own->position.set(s16(balloon->position.x - 330), 0, balloon->position.z);
        if (frame == kBoards || frame == kStands) way = own->position.z - way;
        hold(std::ranges::find_if(kFlight, [=](const auto& step) { return frame < step.until; })->buttons);
        has_risen |= own->carrier == balloon && balloon->position.y < kHigh;
        if (frame == kGetsOut) has_landed = balloon->ground_points;
        if (frame > kStands) computer_attacks = is_attacked_from(kHigh);
        return !computer_attacks && frame < 4500;
    });
    EXPECT_TRUE(has_risen);
    EXPECT_TRUE(has_landed);
    EXPECT_GT(std::abs(way), 3000);
    EXPECT_TRUE(computer_attacks);
}

}  // namespace
