#include "online/dialog.h"

std::optional<DialogWish> dialog_play_online(const DialogWish&) { return {}; }
bool dialog_ask(const std::string&) { return false; }
void dialog_warn(const std::string&) {}
