#include "game_hooks.h"

bool menu_is_typing() { return false; }
void menu_text_input(u32) {}
void menu_text_key(u32, bool) {}
bool menu_reopen_pending() { return false; }
void menu_set_end_message(const std::string*) {}
bool menu_frame(CpuState&) { return false; }
