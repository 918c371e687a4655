#include "launcher/settings/screen_sizes.h"

#include "host/picture_fit.h"
#include "host/settings.h"

#include <cstdlib>

const DisplayModes& launcher_screen() {
    static const DisplayModes modes = launcher_display_modes();
    return modes;
}

ScreenSize launcher_game_picture_size() {
    const ScreenSize window{settings.window_width, settings.window_height};
    if (settings.display == Settings::window) return window;
    if (settings.display == Settings::fullscreen && settings.fullscreen_width > 0)
        return {settings.fullscreen_width, settings.fullscreen_height};
    const ScreenSize desktop = launcher_screen().current;
    return desktop.first > 0 ? desktop : window;
}

int launcher_auto_scale() {
    const auto [width, height] = launcher_game_picture_size();
    return settings_auto_scale(width, height, false);
}

std::string size_text(ScreenSize size) { return std::to_string(size.first) + " × " + std::to_string(size.second); }

std::string mode_label(ScreenSize size) {
    constexpr struct {
        const char* name;
        int width, height;
    } kRatios[] = {{"16:9", 16, 9}, {"16:10", 16, 10}, {"4:3", 4, 3}, {"5:4", 5, 4}, {"21:9", 21, 9}, {"32:9", 32, 9}};
    const auto [width, height] = size;
    for (const auto& ratio : kRatios)
        if (std::abs(width * ratio.height - height * ratio.width) * 100 <= 3 * height * ratio.width)
            return size_text(size) + "  (" + ratio.name + ")";
    return size_text(size);
}
