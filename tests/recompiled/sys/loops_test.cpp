// The loops of the screens. What the program files would do in them is played by the test.
#include "sys/loops.h"

#include "battle/objects/pools.h"
#include "battle/units/units.h"
#include "console/cards/cards.h"
#include "console/six_player_mode.h"
#include "host/pads.h"
#include "sdk/callbacks.h"
#include "sys/demo.h"
#include "sys/match_settings.h"
#include "sys/movies.h"
#include "sys/options.h"
#include "sys/pads.h"
#include "sys/players.h"
#include "sys/video.h"
#include "tests/recompiled/game_disc.h"

#include <functional>

namespace {

constexpr Ptr<Ram<u32>> menu_state{0x800CF3BC}, match_state{0x800BDF8C};

struct Play {
    std::function<u32()> menus = [] { return 1u; }, match = [] { return 1u; }, rot = [] { return 1u; };
    std::string calls;
} play;

bool menus_wait() { return true; }
u32 menu_frame() { return play.menus(); }
u32 match_frame() { return play.match(); }
u32 rot_frame() { return play.rot(); }

// A movie of 200 blanks.
void play_movie(CpuState& cpu, u32 movie, u32 is_skipped) {
    u32 blanks = 0;
    while (blanks < 200 && !call_at<bool>(cpu, is_skipped)) {
        ++blanks;
        for (const u64 end = vblank_count + 1; vblank_count < end;) cpu_wait(cpu);
    }
    play.calls += "movie" + std::to_string(movie) + (blanks < 200 ? "! " : " ");
}

// The demonstration's two units: one that rides, and one that does not.
constexpr u32 kVtables[] = {0x80202000, 0x80203000}, kView = 0x80204000;
u32 unit_at(u32 i) { return (first_unit() + i).address; }
u32 rides() { return 0; }
u32 does_not_ride() { return 3; }

// --- The program files of the made-up disc -------------------------------------------------------

void replace_movies() { GameFixture::replace(0x800C1E80, address_of<play_movie>()); }

u32 begin(CpuState& cpu, const char* screen, u32 (*run)(CpuState&)) {
    play.calls += std::string(screen) + ':' + cpu_loaded_image_names() + ' ';
    return run(cpu);
}
u32 intro(CpuState& cpu) {
    play.calls += "intro:" + cpu_loaded_image_names() + ' ';
    replace_movies();
    return sys_play_intro(cpu);
}
u32 player_movie(CpuState& cpu) {
    replace_movies();
    return sys_play_player_movie(cpu);
}
u32 menus(CpuState& cpu) {
    GameFixture::replace(0x800CB014, address_of<menus_wait>());
    GameFixture::replace(0x800C35B4, address_of<menu_frame>());
    return begin(cpu, "menus", sys_menu_loop);
}
u32 rot(CpuState& cpu) {
    GameFixture::replace(0x800C264C, address_of<rot_frame>());
    return begin(cpu, "rot", sys_rot_loop);
}
u32 demo(CpuState& cpu) { return begin(cpu, "demo", sys_demo_loop); }
u32 battle(CpuState& cpu) { return begin(cpu, "battle", sys_battle_loop); }

const TranslatedFunctions functions(kMain, {
    {0x80016B00, translated<menus_wait>},
    {0x80016B10, translated<menu_frame>},
    {0x80016B20, translated<match_frame>},
    {0x80016B30, translated<rot_frame>},
    {0x80016B40, translated<play_movie>},
    {0x80016B60, translated<rides>},
    {0x80016B70, translated<does_not_ride>},
    {0x80016C00, translated<intro>},
    {0x80016C10, translated<player_movie>},
    {0x80016C20, translated<menus>},
    {0x80016C30, translated<rot>},
    {0x80016C40, translated<demo>},
    {0x80016C50, translated<battle>},
});

void lay_match_states() {
    for (u32 state = 0; state < 8; ++state) GameFixture::words(0x800BB3B8 + 4 * state, {address_of<match_frame>()});
}

struct Loops : GameFixture {
    Loops() {
        play = {};
        for (PadPortState& pad : pad_ports) pad = {};
        pad_ports[0].connected = true;
        lay_match_states();
        sdk_reset_callbacks(cpu);
        sys_gpu_init(cpu);
        sys_input_init(cpu);
    }
    ~Loops() override {
        for (PadPortState& pad : pad_ports) pad = {};
        six_player_mode = false;
    }
    void hold(u16 buttons) {
        pad_ports[0].buttons = buttons;
        run_frames(15);
        sys_input_read(cpu);
    }
};

TEST_F(Loops, MenusWaitForTheirPlayer) {
    replace(0x800CB014, address_of<menus_wait>());
    replace(0x800C35B4, address_of<menu_frame>());
    u32 frames = 0;
    play.menus = [&] {
        EXPECT_EQ(*menu_state, 0u);
        return ++frames < 2000 ? 0u : 12u;
    };
    *menu_state = 5;
    EXPECT_EQ(sys_menu_loop(cpu), 12u);
    EXPECT_EQ(frames, 2000u);
}

TEST_F(Loops, AMatchGoesFromStateToState) {
    std::vector<u32> states;
    play.match = [&] {
        EXPECT_EQ(match_settings->last_view, 2u);
        states.push_back(*match_state);
        match_enter(states.size() < 3 ? kMatchRuns : kMatchEnds);
        return states.size() < 5 ? 0u : 7u;
    };
    match_enter(kMatchEnds);
    match_settings->players = 3;
    EXPECT_EQ(sys_battle_loop(cpu), 7u);
    EXPECT_EQ(states, (std::vector<u32>{0, 1, 1, 3, 3}));
}

TEST_F(Loops, TheDemonstrationShowsOneUnitAfterTheOther) {
    for (const u32 team : {0x800BA764u, 0x8000A400u}) {
        six_player_mode = team == 0x8000A400;
        pool_arena->free = 100;
        pool_arena->cursor = 0x80205000;
        game_unit_pools_reset();
        for (u32 i = 0; i < 2; ++i) {
            game_unit_alloc()->vtable = {kVtables[i]};
            words(kVtables[i] + 28, {i == 0 ? address_of<rides>() : address_of<does_not_ride>()});
        }
        words(team, {unit_at(1), kView, 77});
        words(kView + 60, {5});
        std::vector<u32> changes;
        u32 frames = 0, camera = 5, camera_changes = 0, unit = unit_at(1);
        play.match = [&] {  // its first frame comes before the loop
            if (*Ptr<Ram<u32>>{team} != unit) {
                unit = *Ptr<Ram<u32>>{team};
                changes.push_back(frames - 1);
                EXPECT_EQ((*Ptr<Ram<u32>>{unit + 612}), team);
                for (u32 label = 0; label < 4; ++label)
                    EXPECT_EQ((*Ptr<Ram<u32>>{team + 28 + 64 * label}), unit_at(0)) << "the other is no unit";
            }
            const u32 now = *Ptr<Ram<u32>>{kView + 60};
            camera_changes += now != camera;
            camera = now;
            return ++frames > 1000 && *match_state == kMatchEnds ? 5u : 0u;
        };
        EXPECT_EQ(sys_demo_loop(cpu), 2u);
        EXPECT_EQ(frames, 9001u);
        ASSERT_EQ(changes.size(), 23u);
        EXPECT_EQ(changes[0], 376u);
        EXPECT_EQ(changes[1], 751u);
        EXPECT_EQ(camera_changes, 35u);
        EXPECT_EQ((*Ptr<Ram<u32>>{unit_at(0) + 80}), 0x10u);
    }
    hold(kPadCross);
    play.match = [] { return *match_state == kMatchEnds ? 5u : 0u; };
    EXPECT_EQ(sys_demo_loop(cpu), 2u);
}

TEST_F(Loops, MoviesEndEarlyByAButton) {
    replace_movies();
    hold(kPadUp | kPadL1);
    EXPECT_EQ(sys_play_movie(cpu, 4), 1u);
    hold(kPadStart);
    EXPECT_EQ(sys_play_movie(cpu, 5), 1u);
    EXPECT_EQ(screen->all_blanks, 61u);
    sys_player_current()->place = -1;
    sys_play_player_movie(cpu);
    sys_player_current()->place = 0;
    sys_play_player_movie(cpu);
    EXPECT_EQ(play.calls, "movie4 movie5! movie1! ");
}

TEST_F(Loops, WithoutAPadNobodyChoosesALanguage) {
    game_options->language = kLanguageNotChosen;
    match_settings->waits_for_pad = 1;
    hold(0);
    EXPECT_EQ(sys_pad_presence_check(cpu), 1u);
    EXPECT_EQ(game_options->language, kLanguageNotChosen);
    pad_ports[0].connected = false;
    run_frames(40);
    EXPECT_EQ(sys_pad_presence_check(cpu), 1u);
    EXPECT_EQ(game_options->language, 0u);
    EXPECT_EQ(match_settings->waits_for_pad, 0u);
}

// --- The game as a whole ---------------------------------------------------------------------------

std::vector<u8> picture(u16 colour) {
    std::vector<u16> file = {0x10, 0, 2, 0, 12 + 2 * 64, 0, 0, 0, 8, 8};
    file.resize(file.size() + 64, colour);
    const u8* bytes = reinterpret_cast<const u8*>(file.data());
    return {bytes, bytes + 2 * file.size()};
}

struct WholeGame : GameFixture {
    GameDisc disc;

    WholeGame() {
        play = {};
        card_install_image(0, {});  // empty
        lay_match_states();
        lay_player_data();
        lay_save_data();
        for (const u32 file : {316, 317, 766}) disc.members[file] = picture(0x1F);
        for (u32 i = 0; i < 16; ++i) disc.members[318 + i] = picture(0x3E0);
        disc.modules[0] = address_of<intro>();
        disc.modules[2] = address_of<menus>();
        disc.modules[3] = address_of<demo>();
        disc.modules[4] = address_of<battle>();
        disc.modules[5] = address_of<rot>();
        disc.modules[15] = address_of<player_movie>();
        disc.insert();
        disc.boot(cpu);
    }
};

TEST_F(WholeGame, GoesFromScreenToScreen) {
    std::vector<u32> choices = {12, 3, 2, 9}, missions = {5, 13}, battles = {0, 0, 7, 0, 0, 1, 0, 4};
    const auto next = [](std::vector<u32>& results) {
        const u32 result = results.empty() ? 9 : results.front();
        if (!results.empty()) results.erase(results.begin());
        return result;
    };
    play.menus = [&] { return next(choices); };
    play.rot = [&] {
        match_settings->is_mission = 1;
        const u32 result = next(missions);
        if (result == 13) match_settings->is_mission = 0;
        return result;
    };
    play.match = [&] { return next(battles); };

    testing::internal::CaptureStdout();
    cpu_run_game(cpu);
    const std::string log = testing::internal::GetCapturedStdout();
    EXPECT_EQ(play.calls,
              "intro:MPLR movie0 movie10 movie1 menus:MNU movie1 rot:ROT battle:GAME movie1 rot:ROT "
              "menus:MNU battle:GAME menus:MNU demo:GAME menus:MNU ");
    EXPECT_TRUE(log.ends_with("game main returned\n")) << log;
}

}  // namespace
