// A custom level without files, which the menus offer while this lives.
#pragma once

struct CustomMap {
    explicit CustomMap(int base);  // the game's own map that it stands on
    ~CustomMap();
    CustomMap(const CustomMap&) = delete;
};
