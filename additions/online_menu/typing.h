// What is typed into the online menu's text field waits here as a string until the menus' next frame. Backspace, Enter
// and Escape travel in it as letters.
#pragma once
#include "host/types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

constexpr char kBackspace = 8, kEnter = 13, kEscape = 27;

// What waits after another key. Only Backspace counts when it is held; Ctrl+V adds the first word of the clipboard.
std::string typed_text(std::string waiting, u32 character, bool repeated,
                       const std::function<std::string()>& clipboard);

struct TextScriptEntry {
    u32 frame;
    std::string text;
};
std::vector<TextScriptEntry> text_script_from_text(std::string_view text);  // "60=ab12{bs};90={enter}"
