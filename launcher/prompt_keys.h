// The prompts that cover the page are answered by keys and gamepads as well.
#pragma once

enum class PromptKey { next, previous, left, right, up, down, page_up, page_down, press, cancel };
bool launcher_prompt_nav(PromptKey);  // false: no prompt is open

void launcher_poll_prompt_pads();  // again and again while the update prompt is open
