#include "launcher/settings/prompt_keys.h"

#include "host/settings.h"
#include "launcher/disc_check.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/settings/hud_question.h"
#include "launcher/shell.h"
#include "launcher/system.h"
#include "launcher/updates/prompt.h"
#include "launcher/updates/updates.h"
#include "launcher/widgets/ui.h"

#include <iterator>

static void hud_question_nav(PromptKey key) {
    hud_question.ring_shown = true;
    switch (key) {
        case PromptKey::next:
        case PromptKey::previous: hud_question.use_new = !hud_question.use_new; break;
        case PromptKey::left: hud_question.use_new = false; break;
        case PromptKey::right: hud_question.use_new = true; break;
        case PromptKey::press: launcher_hud_answer(hud_question.use_new); break;
        case PromptKey::cancel: launcher_hud_answer(false); break;
        default: break;
    }
}

bool launcher_prompt_nav(PromptKey key) {
    if (!update_prompt_open() && !hud_question.open) return false;
    if (update_prompt_open()) update_prompt_nav(key);
    else hud_question_nav(key);
    launcher_redraw();
    return true;
}

void launcher_press_enter() {
    if (update_prompt_open()) return update_press_enter();
    if (launcher_prompt_nav(PromptKey::press) || launcher_page_is_covered()) return;
    if (launcher.page->press_enter) launcher.page->press_enter();
    else if (!ui_dropdown_open() && chosen_disc.playable()) gamelink_start_game({}, true);
}

void launcher_type(char character) {
    if (launcher.page->type && !launcher_page_is_covered()) launcher.page->type(character);
}

static u32 buttons_before;

void launcher_poll_prompt_pads() {
    // In the order in which buttons pressed together count.
    constexpr PromptKey kKeys[] = {PromptKey::press, PromptKey::cancel, PromptKey::left,
                                   PromptKey::right, PromptKey::up,     PromptKey::down};
    const PadButtons buttons = launcher_pad_buttons();
    if (buttons.other_pads) buttons_before = ~0u;  // what is held then was not pressed for this prompt
    const u32 pressed = buttons.held & ~buttons_before;
    buttons_before = buttons.held;
    for (std::size_t i = 0; i < std::size(kKeys) && update_prompt_open(); ++i)
        if (pressed >> i & 1) launcher_prompt_nav(kKeys[i]);
}
