// What stands on the keys that are bound to the pad's buttons.
#pragma once
#include "host/settings.h"

#include <algorithm>

inline std::string key_label(u16 button) {  // "SHIFT"; empty: it has no key
    const auto binding = std::ranges::find(binding_table, button, &BindingName::pad_bit);
    if (binding == std::end(binding_table)) return {};
    const Bindings::Keys& keys = settings.bindings.keys[std::size_t(binding - binding_table)];
    const int key = keys.first >= 0 ? keys.first : keys.second;
    return key >= 0 ? key_table[key].label : "";
}
