// The update in the side bar: which version runs, and whatever there is to say about a newer one.
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/system.h"
#include "launcher/updates/flow.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr Colour kUpdateCard = 0xFF1F3D8A, kOnUpdateCard = 0xFFDBE1FF;
// One id serves the main button of three views. That works because update_panel() draws exactly
// one of them at a time; two buttons in the same view need ids of their own.
enum : UiId { kMainButton = 80, kWebButton = 82, kBar = 83 };

std::string build_date() {  // "Dec 4 2026"
    std::string date = __DATE__;
    // The compiler pads a day below 10 with a second space, "Dec  4 2026". Erasing one of the two
    // gives "Dec 4 2026"; a day of two digits has no double space and stays as it is.
    if (const std::size_t gap = date.find("  "); gap != date.npos) date.erase(gap, 1);
    return date;
}

// Everything is placed upwards from `bottom`. The cards of all three draw functions that have one
// end at bottom - 40 (here -164 + 124), just above the version line at bottom - 34, so a taller
// card has to start higher by as much.
void draw_available(float bottom) {
    ui_fill_rect({16, bottom - 164, 216, 124}, kUpdateCard, 16);
    ui_draw_text("Version " + update_offer.version + " is out", {32, bottom - 150, 184, 24}, kLabelText, kOnUpdateCard);
    ui_draw_text(launcher.version.empty() ? "A newer version" : "You have " + launcher.version,
                 {32, bottom - 126, 184, 20}, kSmallText, faded(kOnUpdateCard, 0.8f));
    if (ui_button_accent(kMainButton, {32, bottom - 92, 184, 36}, "Update now", Icon::download)) update_start_install();
}

std::string megabytes(u64 bytes) {
    char text[32];
    // Units of 1,048,576 bytes with one decimal: 4,404,019 bytes become "4.2".
    std::snprintf(text, sizeof text, "%.1f", double(bytes) / (1 << 20));
    return text;
}

std::string progress_text() {
    // Restarting comes before the stages, because the stage says nothing about it and may still
    // hold a value from the installation.
    if (update_state == UpdateState::restarting) return game_running ? "Restarts after the game" : "Restarting…";
    if (update_progress.stage == UpdateProgress::checking) return "Checking the files";
    if (update_progress.stage == UpdateProgress::replacing) return "Replacing the files";
    const u64 total = update_progress.total;
    // A total of 0 means that the size is not known, and then only the amount so far is shown:
    // "4.2 MB" instead of "4.2 of 9.4 MB".
    return megabytes(update_progress.done) + (total ? " of " + megabytes(total) : "") + " MB";
}

void draw_progress(float bottom) {
    const bool restarting = update_state == UpdateState::restarting;
    const bool downloading = !restarting && update_progress.stage == UpdateProgress::downloading;
    const u64 total = update_progress.total;
    float part = 1;
    // An unknown total gives an empty bar instead of a division by zero, and more bytes than
    // announced stop at a full one. In the other stages, and while restarting, the bar stays full.
    if (downloading) part = total ? std::min(float(update_progress.done) / float(total), 1.0f) : 0;

    ui_fill_rect({16, bottom - 132, 216, 92}, kUpdateCard, 16);
    ui_draw_text((restarting    ? "Installed "
                  : downloading ? "Downloading "
                                : "Installing ") +
                     update_offer.version,
                 {32, bottom - 118, 184, 24}, kLabelText, kOnUpdateCard);
    ui_progress_bar(kBar, {32, bottom - 86, 184, 4}, part, kBlue);
    ui_draw_text(progress_text(), {32, bottom - 74, 184, 20}, kSmallText, faded(kOnUpdateCard, 0.8f));
}

void draw_failure(float bottom) {
    ui_fill_rect({16, bottom - 202, 216, 162}, kDialog, 16);
    ui_draw_text("Update failed", {32, bottom - 195, 184, 22}, kLabelText, kBad);
    // The sentence goes on after the error, so the error text has to come without a full stop.
    ui_draw_wrapped_text(update_install_error + ". Your files are unchanged.", {32, bottom - 172, 184, 54}, kSmallText,
                         kQuietText);
    if (ui_button_tonal(kMainButton, {32, bottom - 108, 184, 32}, "Try again", Icon::refresh)) update_start_install();
    if (ui_button_text(kWebButton, {32, bottom - 75, 184, 32}, "Get it from GitHub", Icon::download))
        launcher_open_url(update_release_page_url());
}

void draw_check(float bottom) {
    const bool checking = update_state == UpdateState::checking;
    const char* label = checking ? "Checking…" : "Check for updates";
    if (ui_button_text(kMainButton, {16, bottom - 98, ui_text_width(label, kLabelText) + 58, 36}, label, Icon::refresh,
                       !checking))
        update_start_check(false);
    const UiRect answer{28, bottom - 58, 208, 20};
    if (update_state == UpdateState::latest) ui_draw_text("You're up to date", answer, kSmallText, kGood);
    // A build without a host fails its check as well, in read_answer(), so the two cases are told
    // apart here.
    if (update_state == UpdateState::check_failed)
        ui_draw_text(update_has_service() ? "Couldn't reach GitHub" : "This build has no updates", answer, kSmallText,
                     kBad);
}

}  // namespace

// Draws the version line in every state, then the one view that fits the state. An unknown version
// leaves just the build date. The states without a case of their own, such as idle, checking,
// latest and check_failed, go to draw_check().
void update_panel() {
    const float bottom = ui_window_height - 80;
    const std::string version = launcher.version.empty() ? "" : "v" + launcher.version + " · ";
    ui_draw_text(version + "built " + build_date(), {28, bottom - 34, 208, 20}, kSmallText, faded(kQuietText, 0.7f));
    switch (update_state) {
        case UpdateState::available: return draw_available(bottom);
        case UpdateState::installing:
        case UpdateState::restarting: return draw_progress(bottom);
        case UpdateState::install_failed: return draw_failure(bottom);
        default: return draw_check(bottom);
    }
}
