// The windows by which a game is hosted, joined or left without the launcher. The game goes on beside them.
#pragma once
#include <optional>
#include <string>

constexpr int kDialogHost = 101, kDialogJoin = 102, kDialogAddress = 103, kDialogPort = 104, kDialogStart = 105;

struct DialogWish {
    bool hosts = true;
    std::string address, port;
};
std::optional<DialogWish> dialog_play_online(const DialogWish& at_first);  // nothing: cancelled
bool dialog_ask(const std::string& question);
void dialog_warn(const std::string& text);
