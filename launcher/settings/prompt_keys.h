// Keys and gamepads, for the prompt that covers the page or else for the page.
#pragma once

enum class PromptKey { next, previous, left, right, up, down, page_up, page_down, press, cancel };
bool launcher_prompt_nav(PromptKey);  // false: no prompt is open
void launcher_press_enter();          // for the prompt, or else for the page
void launcher_type(char);             // 8: Backspace

void launcher_poll_prompt_pads();  // again and again while the update prompt is open
