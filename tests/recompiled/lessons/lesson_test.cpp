// The lessons of the project's own disc: a pupil comes from the journey and learns them all.
#include "battle/blocks/blocks.h"
#include "battle/map_objects/map_object.h"
#include "battle/match/match.h"
#include "battle/objects/pools.h"
#include "battle/objects/scenery.h"
#include "battle/teams/team.h"
#include "battle/units/unit.h"
#include "game_disc/files/journey/journey.h"
#include "lessons/lesson.h"
#include "lessons/script.h"
#include "mission_screen/loading.h"
#include "mission_screen/locations.h"
#include "mission_screen/scene.h"
#include "sys/loops.h"
#include "tests/recompiled/match/match_game.h"

namespace {

struct Training : PlayedGame {
    struct Place {
        s32 x, z;
    };
    static constexpr Place kBoards = {-4224, 2300}, kSoil = {-5200, 3800};
    static Place place_of(const WorldObject& object) { return {object.position.x, object.position.z}; }

    // True: it is there.
    static bool go(Place to, s32 distance, u16 buttons = 0) {
        const Place from = place_of(*first_player()->unit);
        const bool is_there =
            (to.x - from.x) * (to.x - from.x) + (to.z - from.z) * (to.z - from.z) < distance * distance;
        if (!is_there) walk_to(to.x, to.z, buttons);
        return is_there;
    }

    // Does what the script waits for.
    static void learn(u32 frame) {
        const auto press = [=](u16 button) { hold(frame % 30 < 4 ? button : u16(0)); };
        const auto fire = [=](u16 others) { hold(frame % 8 < 4 ? kPadSquare | others : others); };
        const std::string word = lesson_word();
        const Ptr<Unit> unit = first_player()->unit;
        if (*match_state == kMatchIsHeld) return press(kPadCross);
        if (unit->block) {
            // At first he comes too near, and the second block lies beside the first one.
            if (go(kBoards, frame < 600 ? 560 : 640)) press(kPadSquare);
        } else if (word == "WAITNOT_STANDS_THERE") {
            hold(kPadUp);
        } else if (word == "WAIT_STANDS_THERE") {
            if (go(kSoil, unit->carrier ? 900 : 600, unit->carrier ? kPadCross : 0)) hold(kPadDown);
        } else if (word.starts_with("IF")) {
            for (const Ptr<Block> block : in_use(block_pool, blocks))
                if (block->base_number == kNoBase && go(place_of(*block), 450)) press(kPadSquare);
        } else if (word == "WAIT_NOTHING_IS_THERE") {
            for (const Ptr<Scenery> object : level_scenery())
                if (object->sector && !(object->flags & kSceneryIsWrecked))
                    return walk_to(object->position.x, object->position.z, frame % 8 < 4 ? kPadSquare : 0);
        } else if (word == "WAIT_NO_ENEMY") {
            for (const Ptr<Actor> enemy : members_of(teams + 1))
                if (go(place_of(*enemy), 1000)) fire(kPadR1);
        } else if (word == "WAIT_TEAM_HAS" || word == "WAITNOT_ONLYITEM") {
            for (const Ptr<Block> block : in_use(block_pool, blocks))
                if (block->base_number != kNoBase)
                    walk_to(block->position.x, block->position.z, frame % 30 < 4 ? kPadCircle : 0);
        } else if (word == "WAIT_SWITCHED") {
            press(kPadTriangle);
        } else if (word == "WAIT_IS_RIDING") {
            for (const Ptr<MapObject> object : in_use(map_object_pool, map_object_records->get(), *map_object_size))
                if (unit->near_carrier || go(place_of(*object), 0)) press(kPadCircle);
        } else if (word == "WAITNOT_IS_RIDING") {
            press(kPadCircle);
        } else {
            fire(0);
        }
    }
};

TEST_F(Training, TeachesAllLessonsFromTheirFirstWordToTheirLast) {
    constexpr u32 kAllLessons = 3, kAllStands = 110, kMuchTime = 1500;
    const PadStep wait = {0, nullptr, [] {}, kMuchTime};
    const auto expect_lessons = [] { EXPECT_EQ(current_mission(rot_scene->location)->level, kLessons); };
    PadSteps menus({{kPadLeft}, {kPadCross}, {kPadCross}, {kPadCross}, {kPadStart}, wait});
    PadSteps journey({});
    u32 visits = 0;
    std::string word;
    play([&](u32) { return menus.take(); },
         [&](u32 frame) {
             if (word != lesson_word())
                 picture("lesson " + std::to_string(visits) + " " + std::to_string(1000 + frame) + " " + word);
             word = lesson_word();
             learn(frame);
             return frame < kMuchTime;
         },
         [&](u32 frame) {
             if (frame == 0) {
                 const PadStep next = {u16(visits ? kPadRight : 0)};
                 journey = std::vector<PadStep>{
                     {0, nullptr, [] {}, kAllStands},
                     {u16(visits ? 0 : kPadRight), "lesson 0 marker", expect_lessons, 60},
                     {kPadCross, "lesson 0 panel", [] {}, 60},
                     next,
                     visits == 2 ? next : PadStep{0},
                     {kPadCross},
                     wait,
                 };
                 ++visits;
             }
             return visits <= kAllLessons && journey.take();
         });
    EXPECT_EQ(visits, kAllLessons + 1) << "it ended at " << word;
    EXPECT_FALSE(match_settings->is_tutorial);
}

}  // namespace
