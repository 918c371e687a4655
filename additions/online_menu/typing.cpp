#include "additions/online_menu/typing.h"

#include "host/text.h"
#include "online/options.h"

#include <cctype>

static std::string with_first_word(std::string waiting, std::string_view pasted) {
    constexpr std::size_t kMostPasted = 96;
    const auto is_space = [](char sign) { return std::isspace(u8(sign)) != 0; };
    while (!pasted.empty() && is_space(pasted.front())) pasted.remove_prefix(1);
    for (const char sign : pasted) {
        if (is_space(sign) || waiting.size() >= kMostPasted) break;
        if (is_in_target(sign)) waiting += sign;
    }
    return waiting;
}

std::string typed_text(std::string waiting, u32 character, bool repeated,
                       const std::function<std::string()>& clipboard) {
    constexpr u32 kCtrlV = 22, kFirstNoLetter = 128;
    constexpr std::size_t kMostTyped = 32;
    if (character >= kFirstNoLetter || (repeated && character != kBackspace)) return waiting;
    if (character == kCtrlV) return with_first_word(std::move(waiting), clipboard());
    if (waiting.size() < kMostTyped) waiting += char(character);
    return waiting;
}

static std::string with_keys(std::string text) {
    constexpr struct {
        std::string_view name;
        char key;
    } kKeys[] = {{"{bs}", kBackspace}, {"{enter}", kEnter}, {"{esc}", kEscape}};
    for (const auto& [name, key] : kKeys)
        for (std::size_t at; (at = text.find(name)) != text.npos;) text.replace(at, name.size(), 1, key);
    return text;
}

std::vector<TextScriptEntry> text_script_from_text(std::string_view text) {
    std::vector<TextScriptEntry> script;
    for (const std::string_view entry : split(text, ";")) {
        const std::size_t equals = entry.find('=');
        if (equals == entry.npos) continue;
        script.push_back({u32(text_number(entry.substr(0, equals))), with_keys(std::string(entry.substr(equals + 1)))});
    }
    return script;
}
