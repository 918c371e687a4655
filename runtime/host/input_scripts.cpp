#include "host/input_scripts.h"

#include "host/keys.h"
#include "host/text.h"

#include <algorithm>
#include <cstdio>
#include <string>

void pad_hold(PadPortState& port, const PadPortState& pad) {
    port.buttons = pad.buttons;
    port.left_x = pad.left_x;
    port.left_y = pad.left_y;
    port.right_x = pad.right_x;
    port.right_y = pad.right_y;
}

static void hold(PadPortState& pad, std::string_view piece) {
    static constexpr struct {
        std::string_view prefix;
        u8 PadPortState::*axis;
    } kAxes[] = {{"lx:", &PadPortState::left_x},
                 {"ly:", &PadPortState::left_y},
                 {"rx:", &PadPortState::right_x},
                 {"ry:", &PadPortState::right_y}};
    for (const auto& [prefix, axis] : kAxes)
        if (piece.starts_with(prefix)) pad.*axis = u8(std::clamp(text_number(piece.substr(3)), 0, 255));
    for (const BindingName& binding : binding_table)
        if (piece == binding.name) pad.buttons |= binding.pad_bit;
}

InputScript input_script_from_text(std::string_view text) {
    InputScript script;
    for (const std::string_view item : split(text, ";")) {
        const std::size_t equals = item.find('=');
        if (equals == item.npos) continue;
        script.push_back({text_number(item.substr(0, equals)), kIdlePad});
        for (const std::string_view piece : split(item.substr(equals + 1), "+,")) hold(script.back().pad, piece);
    }
    return script;
}

void input_script_play(const InputScript& script, s32 frame, PadPortState& port) {
    if (script.empty()) return;
    PadPortState pad = kIdlePad;
    for (const InputScriptEntry& entry : script)
        if (entry.frame <= frame) pad = entry.pad;
    pad_hold(port, pad);
    port.connected = true;
}

std::vector<HotKeyScriptEntry> hot_key_script_from_text(std::string_view text) {
    std::vector<HotKeyScriptEntry> script;
    for (const std::string_view item : split(text, ";")) {
        int frame, key;
        const std::string line(item);
        const bool shift = std::sscanf(line.c_str(), "%d=Shift+F%d", &frame, &key) == 2;
        if ((shift || std::sscanf(line.c_str(), "%d=F%d", &frame, &key) == 2) && key >= 1 && key <= 12)
            script.push_back({frame, key, shift});
    }
    return script;
}

PointerScript pointer_script_from_text(std::string_view text) {
    PointerScript script;
    for (const std::string_view item : split(text, ";")) {
        PointerScriptEntry entry{};
        char word[8] = {};
        const int found = std::sscanf(std::string(item).c_str(), "%d=%d,%d,%7[a-z]", &entry.frame, &entry.pointer.x,
                                      &entry.pointer.y, word);
        if (found < 3) continue;
        entry.pointer.is_down = std::string_view(word) == "down";
        script.push_back(entry);
    }
    return script;
}

std::optional<Pointer> pointer_script_at(const PointerScript& script, s32 frame) {
    std::optional<Pointer> pointer;
    for (const PointerScriptEntry& entry : script)
        if (entry.frame <= frame) pointer = entry.pointer;
    return pointer;
}
