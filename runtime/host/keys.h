// The keys that can be bound, the buttons they are bound to, and the layouts a player starts from.
#pragma once
#include "host/types.h"

#include <array>
#include <string>
#include <string_view>

constexpr int kBindingCount = 17;  // the pad's 16 buttons and fast-forward
constexpr int kFastForward = 16;

struct Bindings {
    struct Keys {
        int first = -1, second = -1;  // rows of the key table, -1: none
        friend bool operator==(const Keys&, const Keys&) = default;
    };
    std::array<Keys, kBindingCount> keys;
    std::array<int, kBindingCount> pad;  // SDL's gamepad buttons, 15 and 16 the triggers, -1: none
};

void settings_default_keys(Bindings&, bool classic);
void settings_default_bindings(Bindings&);

struct KeyName {
    const char* name;   // in the settings file
    const char* label;  // on a button: "BKSP"
    u32 sdl_code;       // mouse buttons: kMouseKeys + 1 and up
    u8 windows_code;    // virtual key
};
constexpr u32 kMouseKeys = 0x7E000000;
enum MouseKey : u32 {  // their codes, after kMouseKeys
    kMouseLeft = 1,
    kMouseMiddle,
    kMouseRight,
    kMouse4,
    kMouse5,
    kWheel,
    kWheelUp,
    kWheelDown
};
constexpr int kKeyCount = 97;
extern const KeyName key_table[kKeyCount];
int settings_key_index(std::string_view name);  // letter case aside; -1: none
int settings_key_for_mouse(u32 code);

// "W, Up": at most two different keys. Names that the table lacks are skipped.
Bindings::Keys keys_from_text(std::string_view text);
std::string keys_to_text(Bindings::Keys);  // "none" for no key

struct BindingName {
    const char *name, *label, *description;
    u16 pad_bit;  // 0 for fast-forward
};
extern const BindingName binding_table[kBindingCount];
u16 platform_pad_bit(int binding);

struct PadButtonName {
    const char *name, *label;
};
constexpr int kPadButtonCount = 17;
extern const PadButtonName pad_button_table[kPadButtonCount];
