#include "sys/loops.h"

#include "host/hooks.h"
#include "host/log.h"
#include "sys/match_settings.h"
#include "sys/options.h"
#include "sys/pads.h"

namespace {

// --- The menus -----------------------------------------------------------------------------------

constexpr GameRoutine<bool()> mnu_screen_word_clear{0x800CB014};  // nobody would mind if the screen went away
constexpr GameRoutine<u32()> mnu_frame{0x800C35B4};
constexpr Ptr<Ram<u32>> menu_state{0x800CF3BC};

constexpr u32 kMostIdleFrames = 1800, kLeaveForDemo = 6, kDemo = 2;
constexpr bool kIdleMenusStartDemo = false;  // the console's game shows one after a minute

// --- The match -----------------------------------------------------------------------------------

constexpr Ptr<Ram<u32>> match_state{0x800BDF8C}, frames_in_state{0x800BDFB8};
constexpr Ptr<Ram<u32>> match_routines{0x800BB3B8};

// --- The ROT screen ------------------------------------------------------------------------------

constexpr GameRoutine<u32()> rot_screen_main{0x800C264C};
constexpr Ptr<Ram<u32>> rot_result{0x800CD808};

u32 sys_stub_one() { return 1; }
void sys_empty_a() {}
void sys_empty_b() {}

}  // namespace

u32 sys_menu_loop(CpuState& cpu) {
    cpu_enter(cpu);
    *menu_state = 0;
    for (u32 idle = 0;; cpu_turn(cpu)) {
        idle = mnu_screen_word_clear(cpu) ? idle + 1 : 0;
        const bool is_demo_due = idle >= kMostIdleFrames;
        if (is_demo_due) *menu_state = kLeaveForDemo;
        if (game_pads->held || !kIdleMenusStartDemo) idle = 0;

        menu_flow_hook(cpu);
        const u32 result = mnu_frame(cpu);
        menu_unlink_hook();
        if (is_demo_due) return kDemo;
        if (result) return result;
    }
}

void match_enter(MatchState state) {
    *match_state = state;
    *frames_in_state = 0;
}
u32 match_step(CpuState& cpu) { return call_at<u32>(cpu, match_routines[*match_state]); }

u32 sys_game_state_loop(CpuState& cpu) {
    cpu_enter(cpu);
    match_enter(kMatchBegins);
    match_settings->last_view = match_settings->players - 1u;
    for (;; cpu_turn(cpu)) {
        view_frame_hook();
        if (const u32 result = match_step(cpu)) return result;
    }
}

u32 sys_rot_loop(CpuState& cpu) {
    cpu_enter(cpu);
    *rot_result = 0;
    for (;; cpu_turn(cpu))
        if (const u32 result = rot_screen_main(cpu)) return result;
}

u32 sys_pad_presence_check(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kChooseLanguage = 0x800C1D5C;  // no known program file has code there
    sys_input_read(cpu);
    const bool has_pad = sys_pad_find_connected(1, {}) != 0;
    const bool is_undecided = game_options->language == kLanguageNotChosen;
    if (!has_pad) {
        match_settings->waits_for_pad = 0;
        if (is_undecided) game_options->language = 0;
    } else if (is_undecided) {
        if (cpu_lookup(kChooseLanguage)) call_at(cpu, kChooseLanguage);
        else log_once("choose language", "loops: nothing to call at %08X\n", kChooseLanguage);
    }
    return 1;
}

static const TranslatedFunctions functions(kSys, {
    {0x80039918, translated<sys_stub_one>},
    {0x80039BAC, translated<sys_menu_loop>},
    {0x80039C64, translated<sys_game_state_loop>},
    {0x80039F78, translated<sys_empty_a>},
    {0x8003A010, translated<sys_empty_b>},
    {0x8003A018, translated<sys_rot_loop>},
    {0x8003A048, translated<sys_pad_presence_check>},
});
