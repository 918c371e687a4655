/*
 * Shows the dialog that offers a newer version with its notes, and turns clicks, keys, gamepads
 * and a test setting into one of three answers. update_open_prompt() fills the single `prompt`
 * from update_offer and starts a timer, which polls the pads and presses for a test;
 * update_prompt() draws the dialog and reads its buttons. All answers end in
 * update_prompt_answer(), which closes the dialog before it acts. The offer and the state
 * `available` must be set before opening, because update_prompt() closes the dialog in any other
 * state.
 */
#include "launcher/updates/prompt.h"

#include "host/clock.h"
#include "host/environment.h"
#include "host/settings.h"
#include "launcher/launcher.h"
#include "launcher/system.h"
#include "launcher/updates/flow.h"
#include "launcher/updates/notes.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <array>
#include <optional>

enum : UiId { kFade = 900, kSkip = 901, kLater = 902, kInstall = 903, kNotes = 904 };

namespace {

constexpr s64 kNotMeantForIt = 500;  // milliseconds
// Indexed by UpdateAnswer and searched to get one back, so the order must be that of the enum:
// "later" is at 1, which is UpdateAnswer::later.
constexpr std::string_view kAnswerNames[] = {"skip", "later", "update"};

// Replaced as a whole at each opening, so the defaults here are what each prompt starts with.
// `page` holds only until draw_notes() works out the real one.
struct Prompt {
    bool open = false;
    UpdateAnswer focus = UpdateAnswer::install;  // the button that a key presses
    bool ring_shown = false;                     // around it, once keys or a gamepad are used
    s64 opened_at = 0;
    std::vector<NoteLine> notes;
    float scroll = 0, page = 200;
    std::optional<UpdateAnswer> answer_of_test = {};
};
Prompt prompt;

// The title says which version it is: a heading that says nothing more goes.
void drop_own_heading(std::vector<NoteLine>& notes, const std::string& version) {
    if (notes.empty()) return;
    const auto versions = std::ranges::count(notes, NoteLine::version, &NoteLine::kind);
    const NoteLine& first = notes.front();
    // A version heading goes only if it is the single one. With 9.9.9 and 9.9.8 in the notes both
    // stay, since they separate the releases.
    const bool heading = first.kind == NoteLine::heading || (first.kind == NoteLine::version && versions == 1);
    if (heading && (first.text.starts_with(version) || first.text.starts_with("v" + version)))
        notes.erase(notes.begin());
}

// A test that answers by itself names the button.
std::optional<UpdateAnswer> answer_of_test() {
    const auto wanted = environment("VG_UPDATE_POPUP");
    if (!wanted) return {};
    HttpServer server;
    const auto answer = std::ranges::find(kAnswerNames, *wanted);
    // The name counts only together with a valid local test server; otherwise the prompt waits for
    // the user as usual. `server` itself is not needed, just whether there is one.
    if (answer != std::end(kAnswerNames) && update_test_server(server)) return UpdateAnswer(answer - kAnswerNames);
    update_log("popup: VG_UPDATE_POPUP ignored (update, later or skip, with VG_UPDATE_SERVER)");
    return {};
}

void press_for_test() {
    // Waits as long as update_prompt_answer() ignores answers, as an earlier press would be lost.
    // Answering stops the timer, so it presses once.
    if (!prompt.answer_of_test || clock_ms() - prompt.opened_at < kNotMeantForIt) return;
    update_log("popup: pressed by VG_UPDATE_POPUP");
    update_prompt_answer(*prompt.answer_of_test);
}

void tick() {
    press_for_test();
    // The press above may have closed the prompt, hence the second look at `open`.
    if (prompt.open) launcher_poll_prompt_pads();
}

}  // namespace

bool update_prompt_open() { return prompt.open; }

void update_open_prompt() {
    update_log("popup: shown for %s", update_offer.tag.c_str());
    // This assignment resets every field that it does not name, so the test's answer has to be set
    // after it.
    prompt = {.open = true, .opened_at = clock_ms(), .notes = update_parse_notes(update_offer.notes)};
    drop_own_heading(prompt.notes, update_offer.version);
    prompt.answer_of_test = answer_of_test();
    ui_close_dropdown();
    launcher_start_timer(tick, 50);
    launcher_redraw();
}

void update_close_prompt() {
    prompt.open = false;
    launcher_stop_timer(tick);
    launcher_close_pad_buttons();
    launcher_redraw();
}

// Closes first, so that the installation or the toast starts without the dialog. It does not check
// that the prompt is open; callers have to know. Later leaves no trace, while skip stores the tag
// and shows the toast only if saving worked.
void update_prompt_answer(UpdateAnswer answer) {
    if (clock_ms() - prompt.opened_at < kNotMeantForIt) return;
    update_log("popup: %s %s", kAnswerNames[int(answer)].data(), update_offer.tag.c_str());
    update_close_prompt();
    if (answer == UpdateAnswer::install) return update_start_install();
    if (answer == UpdateAnswer::later) return;
    settings.update_skip = update_offer.tag;
    if (launcher_save_settings())
        launcher_toast("Skipped version " + update_offer.version +
                       ". The side bar still has it if you change your mind.");
}

void update_press_enter() {
    prompt.ring_shown = true;
    update_prompt_answer(prompt.focus);
}

// Next and previous go round, left and right stop at the ends: from install (2), next gives (2 +
// 1) % 3 = 0, skip, while right stays at 2. Adding kButtons - 1 instead of subtracting 1 keeps the
// remainder from going negative at 0. Scrolling is not limited here.
void update_prompt_nav(PromptKey key) {
    constexpr int kButtons = 3;
    const auto focus = [](int button) { prompt.focus = UpdateAnswer(button); };
    const int now = int(prompt.focus);
    prompt.ring_shown = true;
    switch (key) {
        case PromptKey::next: return focus((now + 1) % kButtons);
        case PromptKey::previous: return focus((now + kButtons - 1) % kButtons);
        case PromptKey::left: return focus(std::max(now - 1, 0));
        case PromptKey::right: return focus(std::min(now + 1, kButtons - 1));
        case PromptKey::up: prompt.scroll -= 40; return;
        case PromptKey::down: prompt.scroll += 40; return;
        case PromptKey::page_up: prompt.scroll -= prompt.page; return;
        case PromptKey::page_down: prompt.scroll += prompt.page; return;
        case PromptKey::press: return update_prompt_answer(prompt.focus);
        case PromptKey::cancel: return update_prompt_answer(UpdateAnswer::later);
    }
}

static void draw_notes(UiRect rect) {
    // A page leaves 40 of the old text in view, as much as one step of up or down: a view of 240
    // moves by 200.
    prompt.page = std::max(rect.height - 40, 40.0f);
    if (ui_notes_view(prompt.notes, rect, prompt.scroll, kNotes) <= 0) return;
    for (const float y : {rect.y, rect.bottom()}) ui_draw_line(rect.x, y, rect.right(), y, kDivider, 1);
}

static void draw_buttons(UiRect card) {
    const float y = card.bottom() - 64;
    const auto width = [](std::string_view label) { return ui_text_width(label, kLabelText); };
    // Laid out from the right edge, as the position of each button depends on the width of the one
    // to its right.
    const UiRect install{card.right() - 24 - width("Update now") - 74, y, width("Update now") + 74, 40};
    const UiRect later{install.x - 8 - width("Later") - 24, y, width("Later") + 24, 40};
    const UiRect skip{card.x + 12, y, width("Skip this version") + 24, 40};
    const bool skip_clicked = ui_button_text(kSkip, skip, "Skip this version");
    const bool later_clicked = ui_button_text(kLater, later, "Later");
    const bool install_clicked = ui_button_filled(kInstall, install, "Update now", Icon::download);
    // The array must be in the order of UpdateAnswer.
    if (prompt.ring_shown) ui_focus_ring(std::array{skip, later, install}[std::size_t(prompt.focus)]);
    // Acts only after all three buttons are drawn, because an answer closes the prompt. The chain
    // lets at most one answer through per drawing.
    if (install_clicked) update_prompt_answer(UpdateAnswer::install);
    else if (later_clicked) update_prompt_answer(UpdateAnswer::later);
    else if (skip_clicked) update_prompt_answer(UpdateAnswer::skip);
    else if (ui_input.escape) update_prompt_answer(UpdateAnswer::later);
}

void update_prompt() {
    if (prompt.open && update_state != UpdateState::available) update_close_prompt();
    // Puts the fade back to 0, so that the next opening fades in from the start.
    if (!prompt.open) return ui_animate_from(kFade, 0);
    const float width = ui_dialog_width() - 48;
    const float notes = prompt.notes.empty() ? 0 : std::min(ui_notes_height(prompt.notes, width), 240.0f);
    // Without notes the card is 210 high. Notes of 100 make it 326: they end at 138 + 100 = 238
    // and the buttons start at 326 - 64 = 262, the same 24 below as without notes.
    const UiRect card = ui_dialog(ui_animate(kFade, 1, 14), 210 + (notes > 0 ? notes + 16 : 0));
    const float x = card.x + 24;
    ui_draw_icon(Icon::download, {card.x, card.y + 24, card.width, 24}, kBlue, kLargeIconSize);
    ui_draw_text("Update available", {x, card.y + 64, width, 30}, kHeadingText, kText, kCentre);
    const std::string own = launcher.version.empty() ? "" : " (you have v" + launcher.version + ")";
    ui_draw_text("v" + update_offer.version + own, {x, card.y + 102, width, 20}, kBodyText, kQuietText, kCentre);
    if (notes > 0) draw_notes({x, card.y + 138, width, notes});
    draw_buttons(card);
}
