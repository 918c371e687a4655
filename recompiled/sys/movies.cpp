#include "sys/movies.h"

#include "host/input.h"
#include "movies/player.h"
#include "sdk/drawing/gpu_library.h"
#include "sdk/print.h"
#include "sys/frames.h"
#include "sys/pads.h"
#include "sys/pictures.h"
#include "sys/players.h"

namespace {

constexpr Ptr<Ram<u32>> skip_delay{0x80042EAC};
constexpr u32 kSkipDelay = 60;  // vertical blanks
constexpr Text kPlayingText{0x80038F28};

bool sys_movie_skip_check(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u16 kButtons = kPadSelect | kPadStart | kPadTriangle | kPadCircle | kPadCross | kPadSquare;
    sys_input_read(cpu);
    return screen->all_blanks > *skip_delay && game_pads->held & kButtons;
}

void begin_show(CpuState& cpu) {
    screen->all_blanks = 0;
    *skip_delay = kSkipDelay;
    sdk_gpu_set_disp_mask(cpu, true);
}
void play(CpuState& cpu, u32 movie) {
    if (platform_restart_waiting()) return;  // the first picture will be the main menu's
    call_at(cpu, address_of<mplr_play>(), movie, address_of<sys_movie_skip_check>());
}
u32 end_show(CpuState& cpu) {
    sdk_gpu_set_disp_mask(cpu, false);
    return 1;
}

u32 show(CpuState& cpu, u32 movie) {
    begin_show(cpu);
    play(cpu, movie);
    return end_show(cpu);
}

}  // namespace

u32 sys_play_intro(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr s16 kPicture = 317;
    begin_show(cpu);
    sys_show_picture(cpu, kPicture, 300, true);
    play(cpu, 0);
    play(cpu, 10);
    return end_show(cpu);
}

u32 sys_play_opening_movie(CpuState& cpu) { return show(cpu, 1); }

u32 sys_play_player_movie(CpuState& cpu) {
    cpu_enter(cpu);
    const s32 place = sys_player_current()->place;
    return place < 0 ? 1 : show(cpu, u32(place) + 1);
}

u32 sys_play_movie(CpuState& cpu, u32 movie) {
    cpu_enter(cpu);
    sdk_printf(cpu, kPlayingText, movie);
    return show(cpu, movie);
}

static const TranslatedFunctions functions(kSys, {
    {0x80039784, translated<sys_play_intro>},
    {0x800397F8, translated<sys_play_opening_movie>},
    {0x80039844, translated<sys_play_player_movie>},
    {0x800398B0, translated<sys_play_movie>},
    {0x80039920, translated<sys_movie_skip_check>},
});
