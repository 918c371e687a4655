#include "host/keys.h"

#include "host/pads.h"
#include "host/text.h"

#include <algorithm>
#include <iterator>

// clang-format off
const KeyName key_table[kKeyCount] = {
    {"A", "A", 'a', 'A'}, {"B", "B", 'b', 'B'}, {"C", "C", 'c', 'C'}, {"D", "D", 'd', 'D'}, {"E", "E", 'e', 'E'},
    {"F", "F", 'f', 'F'}, {"G", "G", 'g', 'G'}, {"H", "H", 'h', 'H'}, {"I", "I", 'i', 'I'}, {"J", "J", 'j', 'J'},
    {"K", "K", 'k', 'K'}, {"L", "L", 'l', 'L'}, {"M", "M", 'm', 'M'}, {"N", "N", 'n', 'N'}, {"O", "O", 'o', 'O'},
    {"P", "P", 'p', 'P'}, {"Q", "Q", 'q', 'Q'}, {"R", "R", 'r', 'R'}, {"S", "S", 's', 'S'}, {"T", "T", 't', 'T'},
    {"U", "U", 'u', 'U'}, {"V", "V", 'v', 'V'}, {"W", "W", 'w', 'W'}, {"X", "X", 'x', 'X'}, {"Y", "Y", 'y', 'Y'},
    {"Z", "Z", 'z', 'Z'},
    {"0", "0", '0', '0'}, {"1", "1", '1', '1'}, {"2", "2", '2', '2'}, {"3", "3", '3', '3'}, {"4", "4", '4', '4'},
    {"5", "5", '5', '5'}, {"6", "6", '6', '6'}, {"7", "7", '7', '7'}, {"8", "8", '8', '8'}, {"9", "9", '9', '9'},

    {"Up",           "UP",    0x40000052, 0x26}, {"Down",          "DOWN",  0x40000051, 0x28},
    {"Left",         "LEFT",  0x40000050, 0x25}, {"Right",         "RIGHT", 0x4000004F, 0x27},
    {"Enter",        "ENTER", 0x0000000D, 0x0D}, {"Space",         "SPACE", 0x00000020, 0x20},
    {"Backspace",    "BKSP",  0x00000008, 0x08}, {"Tab",           "TAB",   0x00000009, 0x09},
    {"Left Shift",   "SHIFT", 0x400000E1, 0xA0}, {"Right Shift",   "SHIFT", 0x400000E5, 0xA1},
    {"Left Ctrl",    "CTRL",  0x400000E0, 0xA2}, {"Right Ctrl",    "CTRL",  0x400000E4, 0xA3},
    {"Left Alt",     "ALT",   0x400000E2, 0xA4}, {"Right Alt",     "ALT",   0x400000E6, 0xA5},
    {"Insert",       "INS",   0x40000049, 0x2D}, {"Delete",        "DEL",   0x0000007F, 0x2E},
    {"Home",         "HOME",  0x4000004A, 0x24}, {"End",           "END",   0x4000004D, 0x23},
    {"Page Up",      "PGUP",  0x4000004B, 0x21}, {"Page Down",     "PGDN",  0x4000004E, 0x22},

    {"Num 0", "0", 0x40000062, 0x60}, {"Num 1", "1", 0x40000059, 0x61}, {"Num 2", "2", 0x4000005A, 0x62},
    {"Num 3", "3", 0x4000005B, 0x63}, {"Num 4", "4", 0x4000005C, 0x64}, {"Num 5", "5", 0x4000005D, 0x65},
    {"Num 6", "6", 0x4000005E, 0x66}, {"Num 7", "7", 0x4000005F, 0x67}, {"Num 8", "8", 0x40000060, 0x68},
    {"Num 9", "9", 0x40000061, 0x69}, {"Num +", "+", 0x40000057, 0x6B}, {"Num -", "-", 0x40000056, 0x6D},
    {"Num *", "*", 0x40000055, 0x6A}, {"Num /", "/", 0x40000054, 0x6F}, {"Num .", ".", 0x40000063, 0x6E},

    {"Comma",        ",",     ',',        0xBC}, {"Period",        ".",     '.',        0xBE},
    {"Slash",        "/",     '/',        0xBF}, {"Semicolon",     ";",     ';',        0xBA},
    {"Quote",        "'",     '\'',       0xDE}, {"Left Bracket",  "[",     '[',        0xDB},
    {"Right Bracket", "]",    ']',        0xDD}, {"Minus",         "-",     '-',        0xBD},
    {"Equals",       "=",     '=',        0xBB}, {"Backquote",     "`",     '`',        0xC0},
    {"Backslash",    "\\",    '\\',       0xDC}, {"Caps Lock",     "CAPS",  0x40000039, 0x14},
    {"Pause",        "PAUSE", 0x40000048, 0x13}, {"Menu",          "MENU",  0x40000065, 0x5D},
    {"Scroll Lock",  "SCRLK", 0x40000047, 0x91}, {"Num Lock",      "NUMLK", 0x40000053, 0x90},
    {"Print Screen", "PRTSC", 0x40000046, 0x2C}, {"Escape",        "ESC",   0x0000001B, 0x1B},

    {"Mouse Left",   "LMB",   kMouseKeys + kMouseLeft,   0x01},
    {"Mouse Middle", "MMB",   kMouseKeys + kMouseMiddle, 0x04},
    {"Mouse Right",  "RMB",   kMouseKeys + kMouseRight,  0x02},
    {"Mouse 4",      "MB4",   kMouseKeys + kMouse4,      0x05},
    {"Mouse 5",      "MB5",   kMouseKeys + kMouse5,      0x06},
    {"Wheel",        "WHEEL", kMouseKeys + kWheel,       0},
    {"Wheel Up",     "WHLUP", kMouseKeys + kWheelUp,     0},
    {"Wheel Down",   "WHLDN", kMouseKeys + kWheelDown,   0},
};

const BindingName binding_table[kBindingCount] = {
    {"up",           "Up",           "Move up",       kPadUp},
    {"down",         "Down",         "Move down",     kPadDown},
    {"left",         "Left",         "Move left",     kPadLeft},
    {"right",        "Right",        "Move right",    kPadRight},
    {"cross",        "Cross",        "Jump",          kPadCross},
    {"circle",       "Circle",       "Action, taunt", kPadCircle},
    {"square",       "Square",       "Fire, pick up", kPadSquare},
    {"triangle",     "Triangle",     "Next gommel",   kPadTriangle},
    {"l1",           "L1",           "Give orders",   kPadL1},
    {"r1",           "R1",           "Lock on",       kPadR1},
    {"l2",           "L2",           "Build",         kPadL2},
    {"r2",           "R2",           "Binoculars",    kPadR2},
    {"start",        "Start",        "Pause",         kPadStart},
    {"select",       "Select",       "Rotate view",   kPadSelect},
    {"l3",           "L3",           "L3",            kPadL3},
    {"r3",           "R3",           "R3",            kPadR3},
    {"fast_forward", "Fast-forward", "Fast-forward",  0},
};

const PadButtonName pad_button_table[kPadButtonCount] = {
    {"south", "Cross / A"}, {"east", "Circle / B"}, {"west", "Square / X"}, {"north", "Triangle / Y"},
    {"back", "Select / View"}, {"guide", "PS / Guide"}, {"start", "Start / Menu"},
    {"left_stick", "L3 / LS"}, {"right_stick", "R3 / RS"},
    {"left_shoulder", "L1 / LB"}, {"right_shoulder", "R1 / RB"},
    {"dpad_up", "D-pad up"}, {"dpad_down", "D-pad down"}, {"dpad_left", "D-pad left"}, {"dpad_right", "D-pad right"},
    {"left_trigger", "L2 / LT"}, {"right_trigger", "R2 / RT"},
};

static constexpr struct {
    const char *modern, *classic;
    int pad;
} kDefaults[kBindingCount] = {
    {"W, Up",                   "Up",                     11},
    {"S, Down",                 "Down",                   12},
    {"A, Left",                 "Left",                   13},
    {"D, Right",                "Right",                  14},
    {"Space",                   "Z",                      0},
    {"E",                       "X",                      1},
    {"F, Mouse Left",           "A",                      2},
    {"Q, Wheel",                "S",                      3},
    {"R, Mouse Middle",         "Q",                      9},
    {"Left Shift, Mouse Right", "W",                      10},
    {"B, Mouse 4",              "E",                      15},
    {"V, Mouse 5",              "R",                      16},
    {"Escape, Enter",           "Enter",                  6},
    {"C",                       "Backspace, Right Shift", 4},
    {"none",                    "none",                   7},
    {"none",                    "none",                   8},
    {"Tab",                     "Tab",                    -1},
};
// clang-format on

void settings_default_keys(Bindings& bindings, bool classic) {
    for (int i = 0; i < kBindingCount; ++i)
        bindings.keys[i] = keys_from_text(classic ? kDefaults[i].classic : kDefaults[i].modern);
}

void settings_default_bindings(Bindings& bindings) {
    settings_default_keys(bindings, false);
    for (int i = 0; i < kBindingCount; ++i) bindings.pad[i] = kDefaults[i].pad;
}

static bool same_name(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return lower(x) == lower(y); });
}

static int row_or_none(const KeyName* row) { return row == std::end(key_table) ? -1 : int(row - key_table); }

int settings_key_index(std::string_view name) {
    return row_or_none(std::find_if(std::begin(key_table), std::end(key_table),
                                    [&](const KeyName& key) { return same_name(key.name, name); }));
}

int settings_key_for_mouse(u32 code) {
    if (code <= kMouseKeys) return -1;
    return row_or_none(std::find_if(std::begin(key_table), std::end(key_table),
                                    [&](const KeyName& key) { return key.sdl_code == code; }));
}

Bindings::Keys keys_from_text(std::string_view text) {
    Bindings::Keys keys;
    for (const std::string_view name : split(text, ",")) {
        const int key = settings_key_index(trimmed(name));
        if (key < 0 || key == keys.first || keys.second >= 0) continue;
        (keys.first < 0 ? keys.first : keys.second) = key;
    }
    return keys;
}

std::string keys_to_text(Bindings::Keys keys) {
    std::string text;
    for (const int key : {keys.first, keys.second})
        if (key >= 0 && key < kKeyCount) text += (text.empty() ? "" : ", ") + std::string(key_table[key].name);
    return text.empty() ? "none" : text;
}

u16 platform_pad_bit(int binding) {
    return binding >= 0 && binding < kBindingCount ? binding_table[binding].pad_bit : 0;
}
