// The offer of a newer version, once after the start.
#pragma once
#include "launcher/settings/prompt_keys.h"
#include "launcher/updates/updates.h"

enum class UpdateAnswer { skip, later, install };  // in the order of the buttons

void update_open_prompt();
void update_close_prompt();
void update_prompt_answer(UpdateAnswer);  // ignored right after the prompt appeared: the click was not meant for it
void update_prompt_nav(PromptKey);
