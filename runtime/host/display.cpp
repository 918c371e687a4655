#include "host/display.h"

#include "host/hooks.h"
#include "host/input.h"
#include "host/log.h"
#include "host/present.h"
#include "host/settings.h"
#include "host/widescreen.h"

#include <algorithm>
#include <utility>

PictureSize platform_picture_size(u32 client_width, u32 client_height, u32, u32 lines) {
    return settings_picture_fit(client_width, client_height, lines ? int(lines) : kOrdinaryLines, net_is_online(),
                                widescreen.picture_is_flat());
}

static int automatic_scale;  // 0: not known yet

static void platform_auto_scale(u32 width, u32 height) {
    const int scale = settings_auto_scale(width, height, net_is_online());
    if (std::exchange(automatic_scale, scale) != scale)
        log_printf("internal resolution x%d, filling %ux%u\n", scale, width, height);
}

int platform_internal_scale() {
    if (settings.resolution_scale != 0) return settings.resolution_scale;
    if (automatic_scale == 0) {  // the scale is asked for with every primitive, the window's size only once
        const Size client = platform_client_size();
        platform_update_auto_scale(client.width, client.height);
    }
    return std::max(automatic_scale, 1);
}

bool platform_nobody_looks() { return link_is_background() || platform_restart_waiting(); }

void platform_update_auto_scale(u32 width, u32 height) {
    if (settings.resolution_scale == 0 && width && height) platform_auto_scale(width, height);
}

s32 platform_widescreen_2d_factor(u32 width, u32 height) {
    if (settings.aspect != Settings::aspect_wide || net_is_online() || height == 0) return 0xC000;
    return s32(std::clamp(65536 * (4.0 / 3) * height / std::max(width, 1u), double(0x4000), double(0x10000)));
}
