#include "launcher/shell.h"

#include "host/clock.h"
#include "launcher/disc_check.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/maps/chooser.h"
#include "launcher/maps/pictures.h"
#include "launcher/pages/controls.h"
#include "launcher/pages/settings.h"
#include "launcher/settings/hud_question.h"
#include "launcher/toast.h"
#include "launcher/updates/updates.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

constexpr float kSideBarWidth = 248, kFooterHeight = 80;
enum : UiId { kMinimise = 1, kClose = 2, kFirstPage = 10, kPill = 19, kChooseDisc = 31, kPlay = 32, kToast = 33 };

// --- Side bar ------------------------------------------------------------------------------------------

void draw_logo() {
    ui_draw_text("VORN", {28, 34, 200, 32}, kLogoText, kText);
    ui_draw_text("GOMMELS", {28, 62, 200, 32}, kLogoText, kGold);
    ui_draw_text("Native PC port", {29, 98, 200, 18}, kSmallText, kQuietText);
}

void side_bar() {
    constexpr float kTop = 132, kRowDistance = 44, kRowHeight = 40;  // what is said of an update fits below
    ui_fill_rect({0, 0, kSideBarWidth, ui_window_height - kFooterHeight}, kSideBar);
    draw_logo();
    const auto current =
        std::distance(std::begin(kPages), std::find(std::begin(kPages), std::end(kPages), launcher.page));
    const float pill = kTop + kRowDistance * ui_animate(kPill, float(current), 18);
    ui_fill_rect({16, pill, 216, kRowHeight}, kSelected, kRowHeight / 2);

    for (int i = 0; i < int(std::size(kPages)); ++i) {
        const Page& page = *kPages[i];
        const UiId id = kFirstPage + i;
        const bool selected = i == current;
        const UiRect row{16, kTop + kRowDistance * float(i), 216, kRowHeight};
        ui_state_layer(row, id, kText, kRowHeight / 2);
        ui_draw_icon(page.icon, {32, row.y, 24, row.height}, selected ? kOnSelected : kQuietText, kLargeIconSize);
        ui_draw_text(page.name, {72, row.y, 152, row.height}, kLabelText, selected ? kOnSelected : kText);
        if (ui_widget_clicked(id, row)) launcher_show_page(page);
    }
    update_panel();
}

// --- Footer --------------------------------------------------------------------------------------------

Colour disc_colour() {
    switch (chosen_disc.state) {
        case DiscState::known: return kGood;
        case DiscState::none: return kGold;
        default: return kBad;
    }
}

void footer() {
    const float width = ui_window_width, height = ui_window_height, top = height - kFooterHeight;
    ui_fill_rect({0, top, width, kFooterHeight}, kCard);
    ui_draw_line(0, top + 0.5f, width, top + 0.5f, kDivider, 1);

    const bool has_disc = chosen_disc.state != DiscState::none;
    const float choose_width = ui_text_width("Choose disc", kLabelText) + 74;
    const float text_width = width - 268 - choose_width;
    ui_fill_circle(36, height - 40, 5, disc_colour());
    ui_draw_text(has_disc ? chosen_disc.title : "No disc yet", {52, height - 62, text_width, 22}, kLargeLabelText,
                 kText);
    ui_draw_text(has_disc ? chosen_disc.detail : "Pick your Vorn Gommels .cue and you're good to go",
                 {52, height - 40, text_width, 20}, kSmallText, kQuietText);

    if (ui_button_outlined(kChooseDisc, {width - 188 - choose_width, height - 62, choose_width, 44}, "Choose disc",
                           Icon::disc))
        launcher_post(play_pick_disc_file);  // its dialog waits, and this frame must not
    const bool can_play = chosen_disc.playable() && !game_running && !update_replaces_programs();
    if (ui_button_filled_large(kPlay, {width - 176, height - 66, 148, 52}, "Play", Icon::play, can_play))
        gamelink_start_game({}, true);
}

// --- Over the page -------------------------------------------------------------------------------------

void caption_buttons() {
    constexpr Colour kCloseRed = 0xFFC42B1C;
    if (ui_icon_button(kMinimise, {ui_window_width - 96, 0, 48, 40}, Icon::minimise, kRaised)) launcher_minimise();
    if (ui_icon_button(kClose, {ui_window_width - 48, 0, 48, 40}, Icon::close, kCloseRed)) launcher_close_window();
}

constexpr float kToastMargin = 16, kToastTop = 14;  // around its text

// What is too long for a line grows upwards.
UiRect toast_place() {
    if (toast.text.empty() || clock_ms() > toast.until) return {};
    const float space = ui_window_width - kSideBarWidth;
    const float text_width = std::min(space - 80, std::ceil(ui_text_width(toast.text, kBodyText)));
    const float width = text_width + 2 * kToastMargin;
    const float height = std::ceil(ui_text_height(toast.text, kBodyText, text_width)) + 2 * kToastTop;
    return {kSideBarWidth + (space - width) / 2, ui_window_height - 96 - height, width, height};
}

void draw_toast() {
    constexpr Colour kToastText = 0xFF2F3036;
    ui_cover({});
    const UiRect box = toast_place();
    if (box.width == 0) return;
    ui_fill_rect({box.x, box.y + 2, box.width, box.height}, 0x40000000, 6);
    ui_fill_rect(box, kText, 6);
    const UiRect place{box.x + kToastMargin, box.y + kToastTop, box.width - 2 * kToastMargin,
                       box.height - 2 * kToastTop};
    ui_draw_wrapped_text(toast.text, place, kBodyText, kToastText);
    if (ui_widget_clicked(kToast, box)) toast.text.clear();
}

template <class Draw>
void over_the_page(Draw draw) {
    ui_set_modal_layer(true);
    draw();
    ui_set_modal_layer(false);
}

}  // namespace

void ui_page_header(std::string_view title, std::string_view subtitle) {
    ui_draw_text(title, {288, 36, ui_window_width - 468, 44}, kPageTitleText, kText);
    ui_draw_wrapped_text(subtitle, {288, 82, ui_window_width - 368, 40}, kBodyText, kQuietText);
}

bool launcher_page_is_covered() { return update_prompt_open() || maps_chooser_open() || hud_question.open; }

void launcher_draw_frame() {
    if (!ui_begin_frame()) return;
    maps_update_pictures();
    ui_set_modal(launcher_page_is_covered());
    ui_cover(toast_place());
    const bool shows_buttons = launcher.page == &settings_page && settings_tab == SettingsTab::buttons;
    if (!shows_buttons || hud_question.open) controls_cancel_capture();

    side_bar();
    launcher.page->draw();
    footer();
    over_the_page(launcher_hud_prompt);
    over_the_page(maps_chooser);
    over_the_page(update_prompt);
    over_the_page(caption_buttons);
    over_the_page(draw_toast);
    ui_draw_dropdown_list();
    ui_end_frame();
}
