#include "battle/map_objects/walkers.h"

#include "battle/map_objects/giant_walker.h"
#include "battle/shapes/shapes.h"
#include "tests/recompiled/vehicle_fixture.h"

#include <set>

namespace {

constexpr u32 kStands = 0, kSits = 1, kRises = 2, kWalks = 4;

struct Walkers : VehicleFixture {
    const Ptr<Walker> walker = create<Walker>(kKindWalker);

    std::set<u32> motions(u32 frames) {
        std::set<u32> shown;
        for (u32 i = 0; i < frames; ++i) {
            run(1);
            shown.insert(walker->motions[0]);
        }
        return shown;
    }
};

TEST_F(Walkers, RiseWalkAndSitDownAsTheirDriverWants) {
    EXPECT_EQ(motions(5), (std::set<u32>{kSits}));
    const Ptr<Unit> driver = give_driver(walker);
    EXPECT_EQ(motions(20), (std::set<u32>{kStands, kRises}));
    driver->input.buttons = kButtonDrive;
    motions(15);
    EXPECT_EQ(motions(50), (std::set<u32>{kWalks}));
    driver->input.buttons = 0;
    motions(250);
    EXPECT_EQ(motions(5), (std::set<u32>{kStands}));
    walker->driver = {};
    EXPECT_EQ(motions(20), (std::set<u32>{kRises, kSits}));
    EXPECT_EQ(motions(5), (std::set<u32>{kSits}));
}

TEST_F(Walkers, StrikeWhatTheyReachOncePerBlow) {
    const Ptr<HoldingObject> neighbour = make_object(kCategoryScenery, 600);
    neighbour->shape.kind = kShapeSphere;
    neighbour->shape.round.radius = 120;
    eng_shape_set_centre(FIELD(neighbour, shape), FIELD(neighbour, position));
    eng_object_update_sector(cpu, neighbour, false);
    give_driver(walker)->input.buttons = kButtonFire;
    run(8);
    EXPECT_TRUE(touched.empty());
    run(10);
    EXPECT_EQ(touched, (Heard{{neighbour, walker}}));
    run(8);
    EXPECT_EQ(touched.size(), 2u) << "the next blow";
    EXPECT_EQ(walker->strikes, 0u);
}

// --- The giant walker --------------------------------------------------------------------------------

struct GiantWalkers : VehicleFixture {
    GiantWalkers() : VehicleFixture(30) {
        *boarding_call_time = 0;
        giant = create<GiantWalker>(kKindGiantWalker);
        for (s16 i = 0; i < 5; ++i) crew.push_back(stand_unit(s16(2000 * i), 0, 3000));
        stand_unit(0, 0, 0)->controller = kControllerPlayer;
    }
    Ptr<GiantWalker> giant;
    std::vector<Ptr<Unit>> crew;
};

TEST_F(GiantWalkers, PullTheirCrewAboardAndThrowItOff) {
    u32 frames = 0;
    while (!giant->is_loaded && frames < 200) run(1), ++frames;
    EXPECT_LE(frames, 2500u / 33 + 5);
    EXPECT_EQ(giant->rider_count, 4u) << "as many as there are seats";
    std::set<std::pair<s16, s16>> ways;
    giant->strength = 100;
    giant->damage = 10;
    game_giant_unload(cpu, giant);
    EXPECT_FALSE(crew[0]->carrier);
    crew.erase(crew.begin());
    for (const Ptr<Unit> unit : crew) {
        EXPECT_FALSE(unit->carrier);
        EXPECT_TRUE(unit->object_flags & kObjectIsDrawn);
        ways.emplace(unit->push.x, unit->push.z);
    }
    EXPECT_EQ(ways.size(), 4u) << "each in its own direction";
    EXPECT_EQ(giant->rider_count, 0u);
    EXPECT_FALSE(giant->is_loaded);
    run(16);
    EXPECT_EQ(crew[0]->shape.kind, kShapeCylinder);
    EXPECT_GT(giant->boarding_time, 300);
}

TEST_F(GiantWalkers, DoTheirCrewAtLeastAsMuchHarmAsAKingCanTake) {
    unit_types[kUnitKing] = crew[0]->type;
    crew[0]->type->strength = 60;
    for (const auto& [strength, harm] : {std::pair(90, 60), {900, 100}}) {
        while (!giant->is_loaded) run(1);
        giant->strength = s16(strength);
        giant->damage = 0;
        game_giant_unload(cpu, giant);
        EXPECT_EQ(crew[1]->damage, harm) << strength;
        giant->boarding_time = 0;
    }
}

TEST_F(GiantWalkers, ThrowNobodyAboutWhenTheBattleIsOver) {
    while (!giant->is_loaded) run(1);
    game_giant_unload(cpu, giant);
    match_outcome->frames_over = 1;
    crew[1]->push.set(0, 0, 0);
    run(1);
    EXPECT_EQ(crew[1]->push.y, 0);
}

TEST_F(GiantWalkers, LeapToWhatTheyCarryOff) {
    run(5);
    const Ptr<HoldingObject> load = make_object(kCategoryCrate, 6000, 500, 0);
    game_giant_fly_to_object(giant, load);
    s32 highest = 0;
    u32 frames = 0;
    while (giant->flight_state == 1 && frames < 100) {
        run(1), ++frames;
        highest = std::min<s32>(highest, giant->position.y);
    }
    EXPECT_EQ(frames, 36u);
    EXPECT_LT(highest, -4000);
    EXPECT_NEAR(giant->position.x, 6000, 300);
    run(2);
    EXPECT_EQ(game_giant_carried_object(giant), load);
    EXPECT_FALSE(load->object_flags & kObjectIsDrawn);
    object_forget(cpu, giant, load);
    EXPECT_FALSE(game_giant_carried_object(giant));
}

}  // namespace
