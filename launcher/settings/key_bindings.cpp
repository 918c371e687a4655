#include "launcher/settings/key_bindings.h"

#include <algorithm>
#include <iterator>
#include <utility>

const KeyGroup kKeyGroups[11] = {{"Move", {kMoveUp, kMoveLeft, kMoveDown, kMoveRight}},
                                 {"Jump", {kJump}},
                                 {"Fire, pick up", {kFire}},
                                 {"Lock on", {kLockOn}},
                                 {"Switch gommel", {kNextGommel}},
                                 {"Action", {kAction}},
                                 {"Orders", {kOrders}},
                                 {"Build", {kBuild}},
                                 {"Binoculars", {kBinoculars}},
                                 {"Rotate view", {kRotateView}},
                                 {"Pause", {kPause}}};

static std::string description(int action) { return binding_table[action].description; }
static std::string button_label(int button) { return pad_button_table[button].label; }

static void fill_first_slot(Bindings::Keys& keys) {
    if (keys.first < 0) std::swap(keys.first, keys.second);
}

int& key_slot(Bindings& bindings, int action, int slot) {
    Bindings::Keys& keys = bindings.keys[std::size_t(action)];
    return slot == 0 ? keys.first : keys.second;
}

// --- Keys ----------------------------------------------------------------------------------------------

// The other action gets `instead`, the key that its own is exchanged for; returns how that is told.
static std::string give_up_key(Bindings& bindings, int action, int slot, int instead) {
    int& key = key_slot(bindings, action, slot);
    const std::string title = key_title(key);
    key = action == kFastForward ? -1 : instead;
    if (action == kFastForward) return "; " + title + " no longer fast-forwards";
    if (instead >= 0) return "; " + key_title(instead) + " is " + description(action);
    const Bindings::Keys& keys = bindings.keys[std::size_t(action)];
    return keys.first < 0 && keys.second < 0 ? "; " + description(action) + " has no key" : "";
}

std::string bind_key(Bindings& bindings, int action, int slot, int key) {
    const int before = key_slot(bindings, action, slot);
    std::string told = key_title(key) + " is " + description(action) + " now";
    for (int other = 0; other < kBindingCount; ++other) {
        if (other == action) continue;
        for (const int held : {0, 1})
            if (key_slot(bindings, other, held) == key) told += give_up_key(bindings, other, held, before);
        fill_first_slot(bindings.keys[std::size_t(other)]);
    }
    key_slot(bindings, action, slot) = key;
    fill_first_slot(bindings.keys[std::size_t(action)]);
    return told + ".";
}

std::string clear_key(Bindings& bindings, int action, int slot) {
    const int key = std::exchange(key_slot(bindings, action, slot), -1);
    fill_first_slot(bindings.keys[std::size_t(action)]);
    return key_title(key) + " is off " + description(action) + ".";
}

// --- Gamepad -------------------------------------------------------------------------------------------

std::string bind_pad_button(Bindings& bindings, int action, int button) {
    const int before = std::exchange(bindings.pad[std::size_t(action)], button);
    if (button < 0) return description(action) + " has no controller button now.";
    std::string told = button_label(button) + " is " + description(action) + " now";
    for (int other = 0; other < kBindingCount; ++other) {
        int& held = bindings.pad[std::size_t(other)];
        if (other == action || held != button) continue;
        held = other == kFastForward ? -1 : before;
        if (other == kFastForward) continue;
        told += before < 0 ? "; " + description(other) + " has none"
                           : "; " + button_label(before) + " is " + description(other);
    }
    return told + ".";
}

// --- Names ---------------------------------------------------------------------------------------------

std::string key_title(int key) {
    constexpr const char* kMouse[] = {"Left click", "Wheel click", "Right click", "Back button",
                                      "Fwd button", "Wheel",       "Wheel up",    "Wheel down"};
    if (key < 0 || key >= kKeyCount) return "";
    const KeyName& name = key_table[key];
    return name.sdl_code > kMouseKeys ? kMouse[name.sdl_code - kMouseKeys - 1] : name.name;
}

static std::string chip(int key, std::size_t longest) {
    constexpr std::pair<std::string_view, const char*> kArrows[] = {
        {"Up", "↑"}, {"Down", "↓"}, {"Left", "←"}, {"Right", "→"}};
    const std::string_view name = key_table[key].name;
    for (const auto& [arrow, sign] : kArrows)
        if (name == arrow) return sign;
    return name.size() > longest ? key_table[key].label : std::string(name);
}

std::vector<std::string> key_chips(const Bindings& bindings, const std::vector<int>& actions) {
    const std::size_t longest = actions.size() > 1 ? 1 : 6;  // several share a line
    std::vector<std::string> chips;
    for (const int action : actions)
        if (const int key = bindings.keys[std::size_t(action)].first; key >= 0 && key < kKeyCount)
            chips.push_back(chip(key, longest));
    return chips;
}

static std::string short_meaning(int action) {
    for (const KeyGroup& group : kKeyGroups)
        if (std::ranges::find(group.actions, action) != group.actions.end()) return group.label;
    return description(action);
}

std::string mouse_meaning(const Bindings& bindings, MouseKey button) {
    const int key = settings_key_for_mouse(kMouseKeys + button);
    const int wheel = button > kWheel ? settings_key_for_mouse(kMouseKeys + kWheel) : key;  // both ways at once
    for (int action = 0; action < kFastForward; ++action) {
        const Bindings::Keys& keys = bindings.keys[std::size_t(action)];
        for (const int held : {keys.first, keys.second})
            if (held == key || held == wheel) return short_meaning(action);
    }
    return "";
}
