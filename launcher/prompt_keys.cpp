#include "launcher/prompt_keys.h"

#include "host/settings.h"
#include "launcher/hud_question.h"
#include "launcher/launcher.h"
#include "launcher/system.h"
#include "launcher/updates/prompt.h"

#include <iterator>

static void hud_question_nav(PromptKey key) {
    hud_question.ring_shown = true;
    switch (key) {
        case PromptKey::next:
        case PromptKey::previous:
            hud_question.use_new = !hud_question.use_new;
            break;
        case PromptKey::left:
            hud_question.use_new = false;
            break;
        case PromptKey::right:
            hud_question.use_new = true;
            break;
        case PromptKey::press:
            launcher_hud_answer(hud_question.use_new);
            break;
        case PromptKey::cancel:
            launcher_hud_answer(false);
            break;
        default:
            break;
    }
}

bool launcher_prompt_nav(PromptKey key) {
    if (!update_prompt_open() && !hud_question.open) return false;
    if (update_prompt_open()) update_prompt_nav(key);
    else hud_question_nav(key);
    launcher_redraw();
    return true;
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
