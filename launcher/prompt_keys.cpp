#include "launcher/prompt_keys.h"

bool launcher_prompt_nav(PromptKey) { return false; }
