#include "launcher/updates.h"

void update_after_start() {}
void update_panel() {}
void update_prompt() {}
bool update_prompt_open() { return false; }
void update_press_enter() {}
void update_take_pictures() {}
