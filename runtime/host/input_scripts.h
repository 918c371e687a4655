// What unattended runs do instead of a player: VG_INPUT to VG_INPUT6 hold the pads of players 1 to 6, VG_KEYS presses
// hot keys, VG_MOUSE moves the pointer. The numbers are input frames.
#pragma once
#include "host/input.h"

#include <string_view>
#include <vector>

constexpr PadPortState kIdlePad{true, 0, 128, 128, 128, 128, 0, 0};
void pad_hold(PadPortState& port, const PadPortState& pad);  // buttons and sticks; the motors are the game's

struct InputScriptEntry {
    s32 frame;
    PadPortState pad;  // held from then on
};
using InputScript = std::vector<InputScriptEntry>;
InputScript input_script_from_text(std::string_view text);  // "10=cross+lx:255;20="
void input_script_play(const InputScript&, s32 frame, PadPortState&);

struct PointerScriptEntry {
    s32 frame;
    Pointer pointer;  // from then on
};
using PointerScript = std::vector<PointerScriptEntry>;
PointerScript pointer_script_from_text(std::string_view text);  // "60=480,400,down;70=480,400"
std::optional<Pointer> pointer_script_at(const PointerScript&, s32 frame);

struct HotKeyScriptEntry {
    s32 frame;
    int key;  // 1 to 12
    bool shift;
};
std::vector<HotKeyScriptEntry> hot_key_script_from_text(std::string_view text);  // "60=F2;90=Shift+F10"
