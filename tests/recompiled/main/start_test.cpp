// The game from its first instruction to its last. The screens are played by the test; what is loaded for them is real.
#include "main/start.h"

#include "battle/blocks/team_base.h"
#include "battle/teams/team.h"
#include "lessons/words.h"
#include "main/start_up_data.h"
#include "sys/match_settings.h"
#include "tests/recompiled/game_disc.h"

namespace {

struct Play {
    std::vector<u32> results;  // what the screens end with, in turn
    void (*set_defaults)() = [] {};
    std::string calls;  // each with the program file that was there for it

    u32 next() {
        if (results.empty()) return 9;
        const u32 result = results.front();
        results.erase(results.begin());
        return result;
    }
} play;

void note(const char* name) {
    const std::string file = cpu_loaded_image_names();
    play.calls += std::string(name) + ':' + file + ' ';
    for (const CodeImage& image : code_images)
        if (file + ".BIN" == image.name) {
            EXPECT_GE(program_heap->start, image.end & 0xFFFFFF) << play.calls;
        }
}

// Memory card and opening movie stay out of it: code that is changed is no longer what the C++ functions stand for.
void start() {
    constexpr u32 kReturn = 0x03E00008;
    for (const u32 function : {0x8003B1F8, 0x800397F8}) GameFixture::words(function, {kReturn, 0});
}
void set_defaults() { play.set_defaults(); }
void make_frames(u32 size) { EXPECT_TRUE(size == 0x28A0 || size == 0x238C0); }
void show_intro() { play.calls += "intro:" + cpu_loaded_image_names() + ' '; }  // there is only the first heap yet
void show_loading_screen() { note("loading"); }
void enter_menus() { note("enter"); }
u32 run_menus() { return note("menus"), play.next(); }
u32 run_rot_screen() { return note("rot"), play.next(); }
u32 run_demo() {
    EXPECT_LT(match_settings->level, 32);
    return note("demo"), play.next();
}
u32 run_battle() {
    EXPECT_TRUE(teams[7].vtable && bases[7].vtable) << "the files' static objects are made";
    note(match_settings->is_tutorial && Ptr<Ram<u8>>{section_word.address}[0] == 'L' ? "tutorial" : "battle");
    return play.next();
}
void show_movie(u32 table) {
    EXPECT_EQ(table, module_table.address);
    note("movie");
}
void after_battle(u32 result) { play.calls += "report" + std::to_string(result) + ' '; }
void leave_battle() { play.calls += "leave "; }
void shut_down() { play.calls += "end"; }

// In SYS.BIN, before its first function.
const TranslatedFunctions functions(kSys, {
    {0x80038F30, translated<show_intro>},
    {0x80038F34, translated<leave_battle>},
    {0x80038F38, translated<run_menus>},
    {0x80038F3C, translated<run_demo>},
    {0x80038F40, translated<run_battle>},
    {0x80038F44, translated<run_rot_screen>},
    {0x80038F48, translated<start>},
    {0x80038F4C, translated<set_defaults>},
    {0x80038F50, translated<make_frames>},
    {0x80038F58, translated<shut_down>},
    {0x80038F5C, translated<show_loading_screen>},
    {0x80038F60, translated<enter_menus>},
    {0x80038F68, translated<after_battle>},
    {0x80038F6C, translated<show_movie>},
});

struct Start : GameFixture {
    GameDisc disc;

    Start() {
        play = {};
        for (u32 i = 0; i < 16; ++i)
            if (i != 9) disc.modules[i] = 0x80038F30 + 4 * i;  // the heap is real
        disc.insert();
        disc.boot(cpu);
    }
};

TEST_F(Start, EveryScreenFindsItsProgramFile) {
    play.set_defaults = [] {
        match_settings->is_mission = 1;
        match_settings->level = 40;
        match_settings->script = 40;
    };
    play.results = {15, 12, 14, 5, 7, 13,  // menus twice, then the ROT screen, a mission with a movie, and back
                    2,  2,                 // the menus' demonstration
                    10, 9};                // from the start again
    cpu_run_game(cpu);
    EXPECT_EQ(play.calls,
              "intro:MPLR loading:MPLR enter:MNU menus:MNU menus:MNU movie:MPLR rot:ROT movie:MPLR rot:ROT battle:GAME "
              "movie:MPLR rot:ROT enter:MNU menus:MNU demo:GAME report2 enter:MNU menus:MNU "
              "intro:MPLR loading:MPLR enter:MNU menus:MNU end");
    EXPECT_EQ(program_heap->start + program_heap->size, 0x00EFFFF8u - 0x8000);
}

TEST_F(Start, ABattleMayEndTheGame) {
    play.set_defaults = [] { match_settings->is_tutorial = 1; };
    play.results = {3, 1, 3, 9};
    cpu_run_game(cpu);
    EXPECT_EQ(play.calls,
              "intro:MPLR loading:MPLR enter:MNU menus:MNU tutorial:GAME report1 enter:MNU menus:MNU "
              "tutorial:GAME report9 leave end");
}

}  // namespace
