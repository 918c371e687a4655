#include "launcher/typed_text.h"

#include "online/match_server.h"

#include <cctype>

constexpr char kBackspace = 8;

static bool erase_last(std::string& text) {
    if (text.empty()) return false;
    text.pop_back();
    return true;
}

bool type_character(std::string& text, char character, std::size_t longest) {
    if (character == kBackspace) return erase_last(text);
    const bool printable = character >= 32 && character <= 126;
    if (!printable || text.size() >= longest || (character == ' ' && text.empty())) return false;
    text += character;
    return true;
}

bool type_room_code(std::string& code, char character) {
    if (character == kBackspace) return erase_last(code);
    const char letter = char(std::toupper(u8(character)));
    if (code.size() >= kRoomCodeLength || kRoomCodeLetters.find(letter) == kRoomCodeLetters.npos) return false;
    code += letter;
    return true;
}

void draw_typed_text(std::string text, UiRect rect) {
    text += '|';
    while (ui_text_width(text, kBodyText) > rect.width) text.erase(0, 1);
    ui_draw_text(text, rect, kBodyText, kText);
}
