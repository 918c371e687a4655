#include "menus/buttons.h"

#include "menus/drawing.h"
#include "menus/frame.h"
#include "menus/images.h"
#include "sdk/drawing/geometry.h"
#include "sys/match_settings.h"
#include "sys/options.h"
#include "sys/pads.h"

#include <algorithm>
#include <bit>

namespace {

constexpr u32 kPlayerWord = 14, kFirstPlayerImage = 35, kHeading = 240, kCancelText = 200;

GamePad& pad_of(u32 player) { return game_pads[match_settings->pad[player]]; }

void draw_player(u32 player, s32 y, u32 colour = kPlainColour) {
    draw_image(kPlayerWord, 181, y, colour);
    draw_image(kFirstPlayerImage + player, 405, y, colour);
}

}  // namespace

// --- Whose buttons ---------------------------------------------------------------------------------

namespace {

enum PadChoiceStep : u16 { kChooses, kFlashes, kSlidesUp };
constexpr s32 kTopRow = 16;

// Those who have a pad, and the height of their row.
template <class Use>
void for_each_row(Use use) {
    constexpr s32 kFirstRow = 64, kRowHeight = 30;
    s32 y = kFirstRow;
    for (u32 player = 0; player < kPlayersAtOnce; ++player) {
        if (!has_pad(player)) continue;
        use(player, y);
        y += kRowHeight;
    }
}

void enter_pad_choice(CpuState& cpu) {
    *menu_screen = kPadChoiceScreen;
    mnu_palette_rows_save();
    for (const u32 image : {14, 35, 36, 37, 38}) mnu_image_upload(cpu, image, true);
    mnu_palette_rows_restore();
    if (*found_pad_count != 1) {
        *pad_choice_step = kChooses;
        *pad_choice_leave = 0;
        return;
    }
    *player_row_y = kTopRow;
    *configured_player = 0;
    while (*configured_player < kPlayersAtOnce - 1 && !has_pad(*configured_player)) ++*configured_player;
    mnu_buttons_screen(cpu, true);
}

// True: he goes back. After changes the title menu comes a moment later.
bool leave_pad_choice(CpuState& cpu) {
    if (!(game_pads->pressed & kPadTriangle)) return false;
    mnu_play_sound(kSoundGoesBack);
    if (*buttons_were_set) *pad_choice_leave = 1;
    else mnu_title_screen(cpu, true);
    return true;
}

void choose_pad() {
    constexpr u32 kQuestion = 159;
    for_each_row([](u32 player, s32 y) {
        if (!(pad_of(player).pressed & kPadCross)) return;
        mnu_play_sound(kSoundChooses);
        *player_row_y = u16(y);
        *pad_choice_step = kFlashes;
        *pad_choice_flash = 31;
        *configured_player = u16(player);
    });
    for_each_row([](u32 player, s32 y) { draw_player(player, y); });
    draw_game_text(*small_font, 0, 212, kQuestion, kTextInMiddle);
}

void flash_choice() {
    if (--*pad_choice_flash == 0) *pad_choice_step = kSlidesUp;
    const u32 fading = *pad_choice_flash * 0x040404;
    for_each_row([&](u32 player, s32 y) {
        draw_player(player, y, player == *configured_player ? kPlainColour + fading : fading);
    });
}

// True: it has arrived.
bool slide_up() {
    *player_row_y = std::max<u16>(*player_row_y - 8, kTopRow - 1);
    if (*player_row_y >= kTopRow) {
        draw_player(*configured_player, *player_row_y);
        return false;
    }
    *player_row_y = kTopRow;
    return true;
}

}  // namespace

void mnu_pad_choice_screen(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    if (enters) return enter_pad_choice(cpu);
    if (*pad_choice_leave == 1) {
        *pad_choice_leave = 2;
        return;
    }
    if (*pad_choice_leave == 2) return mnu_title_screen(cpu, true);

    switch (*pad_choice_step) {
        case kChooses:
            if (leave_pad_choice(cpu)) return;
            choose_pad();
            break;
        case kFlashes: flash_choice(); break;
        case kSlidesUp:
            if (slide_up()) return mnu_buttons_screen(cpu, true);
            break;
    }
    draw_button_hint(kTriangleImage, 40, 184, kGoBackText);
    draw_image(kHeading, 24, 16);
}

// --- The player's own layout -----------------------------------------------------------------------

namespace {

enum ButtonRow : s16 { kLayoutRow, kVibrationRow, kEditor, kLeaveRow };
constexpr u32 kButtons = 11, kSlots = 8;  // as the picture shows; with actions that can be chosen
constexpr s32 kLayouts = 4, kOwnLayout = 3;
constexpr u32 kNoAction = kButtons;

const Ptr<Ram<u32>> own_actions{button_layouts.address + kOwnLayout * kButtons * 4};  // by button

bool is_fixed(u32 button) { return button == 2 || button == 3 || button == 10; }

void read_own_layout() {
    const Bytes numbers = sys_player_buttons(*configured_player);
    for (u32 button = 0; button < kButtons; ++button) {
        if (is_fixed(button)) continue;
        own_actions[button] = kNoAction;
        for (u32 slot = kSlots; slot-- > 0;)
            if (u16(1u << (numbers[slot] & 31)) == button_masks[button]) own_actions[button] = action_slots[slot];
    }
}

// The first button that does this; kButtons: there is none.
u32 button_with(u32 action) {
    u32 button = 0;
    while (button < kButtons && own_actions[button] != action) ++button;
    return button;
}

void write_own_layout(CpuState& cpu) {
    const StackLocal<Ram<u8>[kSlots]> room(cpu);
    const Bytes numbers{Ptr<Ram<u8>[kSlots]>(room).address};
    for (u32 slot = 0; slot < kSlots; ++slot)
        numbers[slot] = u8(std::countr_zero(button_masks[button_with(action_slots[slot])].get()));
    sys_player_buttons_set(*configured_player, numbers);
}

// The edited button gets the action before or after its own. Whoever had that gets the one that the edited button had
// at first.
void change_action(bool forwards) {
    Ram<u32>& edited = own_actions[u32(*edited_button)];
    Ram<u32>& swapped = own_actions[u32(*swapped_button)];
    const u32 at_first = swapped;
    swapped = edited;
    const RingLink& beside = button_ring[edited < kButtons ? edited : action_slots[0]];
    const u32 action = forwards ? beside.next : beside.previous;
    if (const u32 other = button_with(action); other < kButtons) {
        *swapped_button = s16(other);
        own_actions[other] = at_first;
    }
    edited = action;
}

// --- The screen's rows -----------------------------------------------------------------------------

void enter_buttons(CpuState& cpu) {
    constexpr u32 kPadImage = 43;
    *menu_screen = kButtonsScreen;
    *button_row = kLayoutRow;
    *wanted_rumble_strength = *wanted_rumble_frames = 0;
    *buttons_leave = 0;
    mnu_palette_rows_save();
    mnu_image_upload(cpu, kPadImage, true);
    mnu_palette_rows_restore();
    for (u32 player = 0; player < kPlayersAtOnce; ++player) {
        edited_layouts[player] = u16(std::min<u32>(u32(game_options->button_layout[player]), kOwnLayout));
        edited_vibration[player] = game_options->vibration[player];
    }
    read_own_layout();
}

void go_to(ButtonRow row, MenuSound sound = kSoundMoves) {
    mnu_play_sound(sound);
    *button_row = row;
}

void edit_layout(u16 pressed, bool has_motors) {
    Ram<u16>& layout = edited_layouts[*configured_player];
    if (pressed & kPadUp) go_to(kLeaveRow);
    if (pressed & kPadDown) go_to(has_motors ? kVibrationRow : kLeaveRow);
    if (pressed & kPadCross && layout == kOwnLayout) {
        go_to(kEditor, kSoundChooses);
        *edited_button = *swapped_button = 0;
    }
    if (pressed & (kPadLeft | kPadRight)) {
        mnu_play_sound(kSoundMoves);
        layout = u16((layout + (pressed & kPadRight ? 1 : kLayouts - 1)) % kLayouts);
    }
    draw_lit_arrows(160, 448, 64);
    draw_button_hint(kTriangleImage, 56, 194, kCancelText);
    if (layout == kOwnLayout) draw_button_hint(kCrossImage, 40, 160, 153);
}

void edit_vibration(u16 pressed) {
    if (pressed & kPadUp) go_to(kLayoutRow);
    if (pressed & kPadDown) go_to(kLeaveRow);
    if (pressed & (kPadCross | kPadLeft | kPadRight)) {
        mnu_play_sound(kSoundChooses);
        Ram<u32>& vibrates = edited_vibration[*configured_player];
        vibrates = !vibrates;
        if (vibrates) {
            *pad_shake = 20;
            *wanted_rumble_strength = 0;
            *wanted_rumble_frames = 12;
        }
    }
    draw_lit_arrows(128, 480, 194);
    draw_button_hint(kTriangleImage, 56, 194, kCancelText);
}

void edit_own_layout(u16 pressed) {
    const RingLink& beside = button_ring[u32(*edited_button)];
    if (pressed & (kPadTriangle | kPadCross)) {
        go_to(kLayoutRow, kSoundGoesBack);
    } else if (pressed & (kPadUp | kPadDown)) {
        mnu_play_sound(kSoundMoves);
        *edited_button = *swapped_button = s16(pressed & kPadUp ? beside.previous : beside.next);
    } else if (pressed & (kPadLeft | kPadRight)) {
        mnu_play_sound(kSoundChooses);
        change_action(!(pressed & kPadLeft));
    }
    draw_button_hint(kTriangleImage, 56, 194, kGoBackText);
}

void confirm(CpuState& cpu) {
    const u32 player = *configured_player;
    *buttons_were_set = 1;
    mnu_play_sound(kSoundGoesBack);
    mnu_buttons_vibrate(false);
    game_options->button_layout[player] = edited_layouts[player];
    game_options->vibration[player] = edited_vibration[player];
    write_own_layout(cpu);
    if (*found_pad_count == 1) *buttons_leave = 1;
    else mnu_pad_choice_screen(cpu, true);
}

// True: the player has left.
bool leave_buttons(CpuState& cpu, u16 pressed, bool has_motors) {
    if (pressed & kPadUp) go_to(has_motors ? kVibrationRow : kLayoutRow);
    if (pressed & kPadDown) go_to(kLayoutRow);
    if (pressed & (kPadCross | kPadStart)) return confirm(cpu), true;
    draw_lit_arrows(416, 192, 210);
    draw_button_hint(kTriangleImage, 56, 194, kCancelText);
    draw_button_hint(kCrossImage, 56, 164, 153);
    return false;
}

// --- Drawing ---------------------------------------------------------------------------------------

void draw_pad() {
    constexpr u32 kPadImage = 43, kAngles = 4096;
    s32 x = 200, y = 84;
    if (*pad_shake) {
        const s32 left = --*pad_shake;
        const auto angle = [&](s32 speed) { return u32(left * speed) / 4 % kAngles & ~3u; };
        x += sine_table[angle(2800)].sine * left >> 17;
        y += sine_table[angle(3600)].cosine * left >> 18;
    }
    draw_image(kPadImage, x, y);
}

void draw_actions(u32 layout) {
    constexpr u32 kLastAtLeft = 3, kDark = 0x282828;
    const bool is_editor = *button_row == kEditor;
    for (u32 button = 0; button < kButtons; ++button) {
        const u32 action = button_layouts[layout][button];
        if (action >= kButtons) continue;
        u32 style = button <= kLastAtLeft ? u32(kTextEndsAtX) : 0;
        if (is_editor && u32(*edited_button) == button) style |= kTextGlows | kTextOnBox;
        const MenuPoint& place = button_label_places[button];
        draw_game_text(*small_font, place.x, place.y, action_texts[action], style,
                       is_editor && is_fixed(button) ? kDark : kPlainColour);
    }
}

void draw_buttons(bool has_motors) {
    constexpr u32 kFirstLayoutText = 129, kVibratesText = 144, kDoesNotText = 145, kLeaveText = 213;
    const u32 player = *configured_player, layout = edited_layouts[player];
    draw_arrows(160, 448, 64);
    draw_arrows(416, 192, 210);
    draw_game_text(*large_font, 320, 210, kLeaveText);
    if (has_motors) {
        draw_arrows(128, 480, 194);
        draw_game_text(*large_font, 320, 194, edited_vibration[player] == 1 ? kVibratesText : kDoesNotText);
    }
    draw_player(player, *player_row_y);
    draw_image(kHeading, 24, 16);
    draw_game_text(*large_font, 320, 64, kFirstLayoutText + layout);
    draw_pad();
    draw_actions(layout);
    mnu_highlight_pulse_step();
}

}  // namespace

void mnu_buttons_vibrate(bool runs) {
    const u32 player = *configured_player;
    if (!has_pad(player)) return;
    GamePad& pad = pad_of(player);
    const u32 frames = std::max<u32>(pad.rumble_frames ? pad.rumble_frames - 1 : 0, *wanted_rumble_frames);
    const u32 strength = std::max<u32>(pad.rumble_strength > 4 ? pad.rumble_strength - 4 : 0, *wanted_rumble_strength);
    *wanted_rumble_frames = *wanted_rumble_strength = 0;
    const bool vibrates = runs && edited_vibration[player] == 1;
    pad.rumble_frames = vibrates ? frames : 0;
    pad.rumble_strength = vibrates ? strength : 0;
    pad.motor[0] = vibrates && frames;
    pad.motor[1] = vibrates ? u8(strength) : u8(0);
}

void mnu_buttons_screen(CpuState& cpu, bool enters) {
    cpu_enter(cpu);
    if (enters) return enter_buttons(cpu);
    if (*buttons_leave == 1) {
        *buttons_leave = 2;
        return;
    }
    if (*buttons_leave == 2) return mnu_title_screen(cpu, true);

    const u32 player = *configured_player;
    const u8 number = match_settings->pad[player];
    if (!sys_pad_is_connected(number)) return mnu_pad_choice_screen(cpu, true);
    const u16 pressed = pad_of(player).pressed;
    const bool has_motors = pad_has_motors(number);
    if (*found_pad_count != *last_found_pad_count) {
        mnu_play_sound(kSoundGoesBack);
        return mnu_pad_choice_screen(cpu, true);
    }
    if (pressed & kPadTriangle && *button_row != kEditor) {
        mnu_play_sound(kSoundGoesBack);
        mnu_buttons_vibrate(false);
        return *found_pad_count == 1 ? mnu_title_screen(cpu, true) : mnu_pad_choice_screen(cpu, true);
    }
    mnu_buttons_vibrate(true);
    switch (*button_row) {
        case kLayoutRow: edit_layout(pressed, has_motors); break;
        case kVibrationRow: edit_vibration(pressed); break;
        case kEditor: edit_own_layout(pressed); break;
        case kLeaveRow:
            if (leave_buttons(cpu, pressed, has_motors)) return;
            break;
    }
    draw_buttons(has_motors);
}

static const TranslatedFunctions functions(kMnu, {
    {0x800C5B0C, translated<mnu_pad_choice_screen>},
    {0x800C6074, translated<mnu_buttons_screen>},
    {0x800C70BC, translated<mnu_buttons_vibrate>},
});
