// What unattended runs do instead of a player: VG_INPUT to VG_INPUT4 hold the pads of players 1 to 4, VG_KEYS presses
// hot keys. The numbers are input frames.
#pragma once
#include "host/pads.h"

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

struct HotKeyScriptEntry {
    s32 frame;
    int key;  // 1 to 12
    bool shift;
};
std::vector<HotKeyScriptEntry> hot_key_script_from_text(std::string_view text);  // "60=F2;90=Shift+F10"
