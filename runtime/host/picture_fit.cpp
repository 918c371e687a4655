#include "host/picture_fit.h"

#include "host/settings.h"

#include <algorithm>
#include <cmath>

PictureSize settings_picture_fit(double width, double height, int lines, bool online, bool is_flat) {
    const bool fills_window = settings.aspect == Settings::aspect_wide && !online && !is_flat;
    if (settings.aspect == Settings::aspect_stretch || fills_window) return {width, height};

    const bool wide = console_settings().widescreen || settings.aspect == Settings::aspect_16_9 ||
                      settings.aspect == Settings::aspect_wide;
    const double ratio = wide && !is_flat ? 16.0 / 9 : 4.0 / 3;
    if (settings.aspect == Settings::aspect_pixels) {
        const double whole = std::floor(std::min(height / lines, width / (lines * ratio)));
        if (whole >= 1) return {whole * lines * ratio, whole * lines};
    }
    return width > height * ratio ? PictureSize{height * ratio, height} : PictureSize{width, width / ratio};
}

int settings_auto_scale(double width, double height, bool online) {
    const PictureSize picture = settings_picture_fit(width, height, kOrdinaryLines, online, false);
    const double pixels = std::max(picture.height / kOrdinaryLines, picture.width / 320);
    return std::clamp(int(std::ceil(pixels - 0.01)), 1, 8);
}
