// The one drop-down list that can be open. The kit's own: pages use ui_dropdown().
#pragma once
#include "launcher/widgets/ui.h"

#include <string>
#include <vector>

struct OpenDropdown {
    UiId owner = 0;  // 0: no list is open
    UiRect anchor;
    std::vector<std::string> options;
    int selected = 0;
    float scroll = -1;  // -1: not placed yet
    bool drawing = false, just_opened = false;

    UiId chosen_by = 0;  // the owner fetches its choice at its next call
    int chosen = 0;
};
inline OpenDropdown open_dropdown;
