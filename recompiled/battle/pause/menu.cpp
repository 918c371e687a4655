#include "battle/pause/menu.h"

#include "battle/match/match.h"
#include "battle/pause/codes.h"
#include "battle/pause/pages.h"
#include "battle/views/view.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sys/game_text.h"
#include "sys/match_settings.h"

void eng_pause_menu_reset(CpuState& cpu) {
    cpu_enter(cpu);
    PauseMenu::open(kMainPage);
    sys_game_text_load(cpu);
}

namespace {

constexpr u32 kPages = 10;

// --- The first page ------------------------------------------------------------------------------------

constexpr s16 kLookAround = 2, kCheats = 5;  // lines that are not always there
bool is_shown(s16 line) {
    if (line == kLookAround) return match_settings->type == kMatchStory;
    if (line == kCheats) return match_settings->flags & kCheatMenu && !match_settings->is_tutorial;
    return true;
}

void draw_main_page(const PauseMenu& menu) {
    constexpr u32 kFirstText = 56;
    s16 y = 8;
    for (s16 line = 0; line <= kCheats; ++line) {
        if (!is_shown(line)) continue;
        menu.draw_line(y, kFirstText + u32(line), line == *menu_line);
        y += 12;
    }
    if (!is_shown(kLookAround)) menu.box->h -= 12;
}

void choose_item(PauseMenu& menu) {
    constexpr auto kItems = case_table<kEng, 0x80051EA8, 6>;
    const u32 line = u16(*menu_line);
    if (line > kCheats || !(menu.pressed & kPadCross)) return;
    switch (const u32 item = kItems[line]) {
        case 0x800ACC0C_case: sys_input_assign_players(menu.cpu); return pause_menu_resume(menu.cpu);
        case 0x800ACC44_case: return PauseMenu::open(kCameraPage);
        case 0x800ACC5C_case:
            *menu_camera_mode = u32(menu.owner->camera->mode);
            return PauseMenu::open(kLookAroundPage);
        case 0x800ACC98_case: return PauseMenu::open(kOptionsPage);
        case 0x800ACCB0_case: return PauseMenu::open(kQuitPage, 1);
        case 0x800ACCD8_case: return PauseMenu::open(kCheatsPage);
        default: log_once("pause item", "pause menu: no item %08X\n", item);
    }
}

void show_main_page(PauseMenu& menu) {
    draw_main_page(menu);
    do menu.choose_line(is_shown(kCheats) ? kCheats + 1 : kCheats);
    while (*menu_line == kLookAround && !is_shown(kLookAround) && menu.pressed & (kPadUp | kPadDown));
    choose_item(menu);
}

// True: start closes the menu if it is pressed.
bool show_page(PauseMenu& menu) {
    constexpr auto kPageCases = case_table<kEng, 0x80051E80, 10>;
    const u32 page = *menu_page;
    if (page >= kPages) return true;
    switch (const u32 page_case = kPageCases[page]) {
        case 0x800ACA0C_case: return show_main_page(menu), true;
        case 0x800ACCFC_case: return pause_menu_check_controllers(menu), true;
        case 0x800ACE4C_case: return pause_menu_choose_camera(menu), true;
        case 0x800AD09C_case: return pause_menu_look_around(menu);
        case 0x800AD204_case: return pause_menu_choose_options(menu), true;
        case 0x800AD3C4_case: return pause_menu_set_volumes(menu), true;
        case 0x800AD658_case: return pause_menu_move_screen(menu), true;
        case 0x800AD798_case: return pause_menu_set_controller(menu), true;
        case 0x800ADA54_case: return pause_menu_ask_to_quit(menu), true;
        case 0x800ADBC0_case: return pause_menu_choose_cheats(menu), true;
        default: log_once("pause page", "pause menu: no page %08X\n", page_case); return true;
    }
}

// --- A frame -------------------------------------------------------------------------------------------

void place_box(Ptr<GpuRect> box) {
    constexpr Ptr<GpuRect> kBoxes{0x800BC250};  // [10] of each page; x or y 0: centred
    const GpuRect& place = kBoxes[*menu_page];
    box->set(place.x ? place.x : s16(320 - place.w / 2), place.y ? place.y : s16(128 - place.h / 2), place.w, place.h);
}

}  // namespace

void eng_pause_menu_frame(CpuState& cpu) {
    cpu_enter(cpu);
    const Ptr<MatchPlayer> owner = *pause_owner;
    if (owner) *viewing_player = owner;
    else *menu_page = kControllerCheckPage;
    const StackLocal<GpuRect> box(cpu);
    place_box(box);
    const u8 pad = owner ? u8(owner->pad) : u8(0);
    const u16 player = owner ? u16(owner->number) : u16(0);
    PauseMenu menu{cpu, owner, player, pad, game_pads[pad].held, game_pads[pad].pressed, box};

    codes_step(menu);
    if (menu.held & (kPadL2 | kPadL1 | kPadR1)) menu.held = menu.pressed = 0;
    if (show_page(menu) && menu.pressed & kPadStart) {
        PauseMenu::open(kMainPage);
        pause_menu_resume(cpu);
    }
    eng_menu_draw_box(box);
}

static const TranslatedFunctions functions(kEng, {
    {0x800ABC18, translated<eng_pause_menu_reset>},
    {0x800ABC44, translated<eng_pause_menu_frame>},
});
