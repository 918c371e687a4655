// Which key and which gamepad button does what: each has one meaning, so whoever takes one gives his own in return.
// What a change did is told in one sentence.
#pragma once
#include "host/keys.h"

#include <string>
#include <vector>

enum Action {  // rows of the binding table
    kMoveUp,
    kMoveDown,
    kMoveLeft,
    kMoveRight,
    kJump,
    kAction,
    kFire,
    kNextGommel,
    kOrders,
    kLockOn,
    kBuild,
    kBinoculars,
    kPause,
    kRotateView,
    kStickLeft,
    kStickRight
};

int& key_slot(Bindings&, int action, int slot);  // a row of the key table, -1: none
std::string bind_key(Bindings&, int action, int slot, int key);
std::string clear_key(Bindings&, int action, int slot);
std::string bind_pad_button(Bindings&, int action, int button);  // -1: none

std::string key_title(int key);                                                        // "Left click", "Left Shift"
std::vector<std::string> key_chips(const Bindings&, const std::vector<int>& actions);  // of the first keys, short
std::string mouse_meaning(const Bindings&, MouseKey);                                  // what it does; empty: nothing

// What the Play page tells about the keys: actions that belong together under one name.
struct KeyGroup {
    const char* label;
    std::vector<int> actions;
};
extern const KeyGroup kKeyGroups[11];
