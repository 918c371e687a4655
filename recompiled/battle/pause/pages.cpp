#include "battle/pause/pages.h"

#include "battle/effects/sound_sources.h"
#include "battle/level/content.h"
#include "battle/match/match.h"
#include "battle/pause/codes.h"
#include "battle/pause/menu.h"
#include "battle/units/unit.h"
#include "battle/units/unit_type.h"
#include "battle/views/cameras.h"
#include "sys/frames.h"
#include "sys/game_text.h"
#include "sys/loops.h"
#include "sys/match_settings.h"
#include "sys/options.h"
#include "sys/pad_status.h"
#include "sys/sound/sound_manager.h"
#include "sys/sound/sound_music.h"
#include "sys/text_drawing.h"

#include <algorithm>

namespace {

constexpr s16 kFirstLine = 8, kLineHeight = 12, kTextBottom = 256;
constexpr s16 line_y(s32 line) { return s16(kFirstLine + line * kLineHeight); }
constexpr u32 kGrey = 0x808080;

}  // namespace

void PauseMenu::draw_line(s16 y, u32 text, bool is_selected, s16 x) const {
    sys_text_draw_outlined(*engine_font, x, s16(box->y + y), game_text(text), 0, kTextBottom, is_selected);
}
void PauseMenu::draw_note(s16 y, u32 text) const {
    sys_text_draw(*engine_font, 0, s16(box->y + y), game_text(text), 0, kTextBottom, true, kGrey);
}

void PauseMenu::choose_line(s16 lines) const {
    s16 line = *menu_line;
    if (pressed & kPadDown) line = line + 1 >= lines ? s16(0) : s16(line + 1);
    else if (pressed & kPadUp) line = line == 0 ? s16(lines - 1) : s16(line - 1);
    *menu_line = line;
}

void PauseMenu::open(MenuPage page, s16 line) {
    *menu_page = page;
    *menu_line = line;
}

void pause_menu_resume(CpuState& cpu) {
    match_enter(kMatchRuns);
    sys_xa_resume(cpu);
    sys_snd_resume_all();
    eng_sound_sources_stop();
    eng_sound_sources_restart(cpu);
}

// --- Around the battle -------------------------------------------------------------------------------

// The text says whose controllers are missing; anybody who plays can go on.
void pause_menu_check_controllers(PauseMenu& menu) {
    const bool can_go_on = sys_pad_status_text();
    const s32 breaks = sys_text_wrap(*engine_font, pad_status, u32(menu.box->w));
    menu.box->h = s16((breaks + 1) * kLineHeight + 16);
    menu.box->y = s16(128 - (menu.box->h >> 1));
    sys_text_draw(*engine_font, menu.box->x, s16(menu.box->y + kFirstLine), pad_status, 0, kTextBottom, true, kGrey);
    if (!can_go_on) return;
    for (u8 pad = 0; pad < kPads; ++pad) {
        const bool plays = sys_pad_is_connected(pad) && pad_flags[pad] & (kPadRequired | kPadAssigned);
        if (!plays || !(game_pads[pad].pressed & kPadStart)) continue;
        sys_input_assign_players(menu.cpu);
        pause_menu_resume(menu.cpu);
        *menu_page = kMainPage;
    }
}

void pause_menu_ask_to_quit(PauseMenu& menu) {
    constexpr u32 kQuestion = 83, kYes = 84, kNo = 85;
    if (menu.pressed & kPadUp) *menu_line = 0;
    if (menu.pressed & kPadDown) *menu_line = 1;
    menu.draw_note(line_y(0), kQuestion);
    menu.draw_line(line_y(1), kYes, *menu_line == 0);
    menu.draw_line(line_y(2), kNo, *menu_line == 1);
    if (menu.pressed & kPadCross && *menu_line == 0) {
        match_enter(kMatchEnds);
        sys_snd_resume_all();
        eng_sound_sources_stop();
        eng_sound_sources_restart(menu.cpu);
    } else if (menu.pressed & (kPadCross | kPadTriangle)) {
        PauseMenu::open(kMainPage, 4);
    }
}

void pause_menu_choose_cheats(PauseMenu& menu) {
    constexpr u32 kFirstText = 86, kFinishItem = 92, kFinishMegaItem = 93;
    constexpr s16 kLastLine = 6;  // two more than there are
    constexpr u32 kSwitches[] = {kCheatStrength, kCheatAmmunition, kCheatClimbing};
    menu.choose_line(kLastLine + 1);
    const u32 line = u16(*menu_line);
    for (u32 i = 0; i < std::size(kSwitches); ++i)
        menu.draw_line(line_y(i), kFirstText + 2 * i + !!(match_settings->flags & kSwitches[i]), line == i);
    menu.draw_line(line_y(3), kFinishItem, line == 3);
    menu.draw_line(line_y(4), kFinishMegaItem, line == 4);

    if (menu.pressed & kPadCross) {
        if (line < std::size(kSwitches)) match_settings->flags ^= kSwitches[line];
        if (line == 3 || line == 4) finish_building_item(menu.cpu, menu.owner->unit, line == 4);
    } else if (menu.pressed & kPadTriangle) {
        PauseMenu::open(kMainPage, 5);
    }
}

// --- What the player sees ------------------------------------------------------------------------------

void pause_menu_choose_camera(PauseMenu& menu) {
    constexpr u32 kFirstText = 62;
    menu.choose_line(3);
    Ram<u8>& changes_in_carrier = option_of(menu.player, &GameOptions::carrier_view);
    const s16 line = *menu_line;
    menu.draw_line(line_y(0), kFirstText, line == 0);
    menu.draw_line(line_y(1), kFirstText + 1, line == 1);
    menu.draw_line(s16(line_y(2) + 4), changes_in_carrier ? kFirstText + 3 : kFirstText + 2, line == 2);

    if (line == 2 && menu.pressed & (kPadCross | kPadLeft | kPadRight)) changes_in_carrier = !changes_in_carrier;
    if (line != 2 && menu.pressed & kPadCross)
        sys_player_set_camera_mode(line == 0 ? kCameraOverUnit : kCameraFromAbove, menu.player);
    eng_player_camera_mode(menu.owner);
    if (menu.pressed & kPadTriangle) PauseMenu::open(kMainPage, 1);
}

bool pause_menu_look_around(PauseMenu& menu) {
    constexpr u32 kHint = 81;
    constexpr s32 kSpeed = 127 * 16;
    menu.draw_note(line_y(0), kHint);
    const Ptr<Camera> camera = menu.owner->camera;
    const Ptr<Unit> unit = menu.owner->unit;
    eng_camera_set_mode(camera, kCameraLooksAround);
    if (menu.pressed & kPadCross) camera->flags &= ~kCameraPans;
    const s32 x = menu.held & kPadLeft ? -kSpeed : menu.held & kPadRight ? kSpeed : 0;
    const s32 z = menu.held & kPadUp ? kSpeed : menu.held & kPadDown ? -kSpeed : 0;
    eng_camera_pan(camera, x, z, unit ? s32(unit->type->look_distance) : 0);

    const bool closes = menu.pressed & kPadStart;
    if (menu.pressed & kPadTriangle || closes) {
        camera->flags &= ~kCameraPans;
        eng_camera_set_mode(camera, *menu_camera_mode);
    }
    if (menu.pressed & kPadTriangle) PauseMenu::open(kMainPage, 2);
    return closes;
}

// --- Options -----------------------------------------------------------------------------------------

void pause_menu_choose_options(PauseMenu& menu) {
    constexpr u32 kFirstText = 66;
    constexpr MenuPage kPages[] = {kVolumePage, kScreenPositionPage, kControllerPage};
    menu.choose_line(std::size(kPages));
    const u32 line = u16(*menu_line);
    for (u32 i = 0; i < std::size(kPages); ++i) menu.draw_line(line_y(i), kFirstText + i, line == i);
    if (menu.pressed & kPadCross && line < std::size(kPages)) PauseMenu::open(kPages[line]);
    if (menu.pressed & kPadTriangle) PauseMenu::open(kMainPage, 3);
}

void pause_menu_set_volumes(PauseMenu& menu) {
    constexpr u32 kFirstText = 69;
    constexpr s16 kLeft = 136, kBarLeft = 366, kBarTop = 111, kStep = 16, kLoudest = 2048;
    const Ptr<Ram<s16>> volumes[] = {FIELD(game_options, effects_volume), FIELD(game_options, music_volume),
                                     FIELD(game_options, speech_volume)};
    menu.choose_line(std::size(volumes));
    const u32 line = u16(*menu_line);
    for (u32 i = 0; i < std::size(volumes); ++i) menu.draw_line(line_y(i), kFirstText + i, line == i, kLeft);
    if (line < std::size(volumes)) {
        const s16 volume = *volumes[line];
        if (menu.held & kPadLeft) *volumes[line] = std::max(s16(volume - kStep), s16(0));
        else if (menu.held & kPadRight) *volumes[line] = std::min(s16(volume + kStep), kLoudest);
    }
    for (u32 i = 0; i < std::size(volumes); ++i)
        eng_menu_draw_volume_bar(kBarLeft, u16(kBarTop + kLineHeight * i), u16(*volumes[i]));
    if (menu.pressed & kPadTriangle) PauseMenu::open(kOptionsPage, 0);
}

// Only while R2 is held.
void pause_menu_move_screen(PauseMenu& menu) {
    constexpr u32 kHint = 82, kWhite = 0xFFFFFF;
    menu.draw_note(line_y(0), kHint);
    if (menu.held & kPadR2) {
        const auto move = [&](Ram<s16>& place, u16 back, u16 on, s16 first, s16 last) {
            if (menu.held & back) place -= place > first;
            else if (menu.held & on) place += place < last;
        };
        move(screen->x, kPadLeft, kPadRight, -27, 65);
        move(screen->y, kPadUp, kPadDown, 0, 40);
        eng_menu_draw_screen_corners(kWhite);
        game_options->screen_x = screen->x;
        game_options->screen_y = screen->y;
    }
    if (menu.pressed & kPadTriangle) PauseMenu::open(kOptionsPage, 1);
}

void player_set_vibration(Ptr<MatchPlayer> player, bool on) {
    constexpr u8 kSample = 6;
    option_of(player->number, &GameOptions::vibration) = on;
    if (!on)
        for (Ram<u8>& motor : game_pads[player->pad].motor) motor = 0;
    else if (const Ptr<Unit> unit = player->unit) unit->input.rumble_time = kSample;
}

static void choose_layout(const PauseMenu& menu) {
    constexpr s32 kLastLayout = 2;
    Ram<s32>& layout = option_of(menu.player, &GameOptions::button_layout);
    if (menu.pressed & kPadLeft) layout = layout == 0 ? kLastLayout : layout - 1;
    if (menu.pressed & (kPadCross | kPadRight)) layout = layout >= kLastLayout ? 0 : layout + 1;
    menu.owner->buttons = sys_player_build_button_masks(menu.player);
}

void pause_menu_set_controller(PauseMenu& menu) {
    constexpr u32 kFirstLayout = 74, kOn = 78, kOff = 79, kHint = 80;
    const bool has_motors = pad_has_motors(menu.pad);
    const u32 layout = u32(option_of(menu.player, &GameOptions::button_layout));
    menu.draw_line(line_y(0), kFirstLayout + layout, *menu_line == 0);
    if (has_motors) menu.draw_line(61, option_of(menu.player, &GameOptions::vibration) ? kOn : kOff, *menu_line == 1);
    menu.draw_note(line_y(1), kHint);
    if (menu.pressed & (kPadUp | kPadDown)) *menu_line = has_motors && *menu_line == 0;

    if (*menu_line != 1) choose_layout(menu);
    else if (menu.pressed & (kPadCross | kPadLeft | kPadRight))
        player_set_vibration(menu.owner, !option_of(menu.player, &GameOptions::vibration));
    if (menu.pressed & kPadTriangle) PauseMenu::open(kOptionsPage, 2);
}
