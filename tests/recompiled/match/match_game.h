// The project's own disc, played by a test: from its first picture on, or a single battle. The test looks at every
// frame, and says what is held.
//
//     play_match([](u32 frame) { hold(frame < 60 ? kPadUp : 0); return frame < 300; });
//     picture("after ten seconds");
#pragma once
#include "host/pads.h"
#include "sys/match_settings.h"
#include "tests/recompiled/game_disc.h"

#include <functional>
#include <string_view>

struct Unit;

struct PlayedGame : GameFixture {
    // Comes after every frame, with their number since the menus or the battle began. False: the game ends.
    using Watch = std::function<bool(u32 frame)>;

    explicit PlayedGame(GameFiles files = game_files());
    ~PlayedGame() override;

    void play(Watch menus, Watch battle, Watch journey = {});  // pages of the journey's screen are read and left
    bool is_reset = false;  // play begins with the reset button, not with a new console

    static void hold(u16 buttons);                       // of the player's pad
    static void walk_to(s32 x, s32 z, u16 buttons = 0);  // the player's unit, in the eight directions of the pad
    static Ptr<Unit> nearest_enemy();                    // of that unit. Null: there is none
    static void attack_nearest(u32 frame);               // comes for it and strikes; takes no harm
    static Ptr<Unit> only_enemy();                       // it does nothing; the others are kept in a corner
    static void look_from(s32 x, s32 y, s32 z, s32 pitch, s32 yaw);  // in world units, y smaller upwards; 4096 a turn
    static void picture(const std::string& name);                    // into the folder VG_TEST_PICTURES
    static void expect_room_for_textures();                          // of the battle, beside its ground
    static std::vector<u32> taken();  // room, blocks and marks at both ends of the heap, sounds and fonts

    u32 menus_result = 0, battle_result = 0;  // what they ended with the last time, 0: they were left

protected:
    PlayedGame(GameFiles, GameModules);

private:
    GameDisc disc_;
};

// Battles without the menus: of one human against the computer, unless set_up changes match_settings. Play asks
// `menus` before each of them.
struct MatchGame : PlayedGame {
    explicit MatchGame(GameFiles = battle_files());
    u32 play_match(Watch);  // a single one. Gives what it ends with, 0: it was left
    std::function<void()> set_up = [] {};
};

// A lesson of the script's number 0
struct LessonGame : MatchGame {
    explicit LessonGame(std::string_view script);
};

// One after the other: a button that is held for a moment, then a picture and a check of what it has led to.
struct PadStep {
    u16 button;
    const char* picture = nullptr;
    std::function<void()> check = [] {};
    u32 frames = 16;  // until then
};
class PadSteps {
    std::vector<PadStep> steps_;
    std::size_t next_ = 0;
    u32 frame_ = 0;

public:
    PadSteps(std::vector<PadStep> steps) : steps_(std::move(steps)) {}
    bool take();  // their next frame. False: all are done
};
