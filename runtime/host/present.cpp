#include "host/present.h"

#include "host/display.h"
#include "host/hooks.h"
#include "host/overlay_chips.h"

#include <algorithm>
#include <iterator>

Overlays present_overlays(Size client) {
    const OverlayPiece *hud[4]{}, *tags[6]{};
    hud_frame(client.width, client.height, hud);
    hud_draw_nametags(client.width, client.height, tags);
    Overlays pieces{};
    auto next = std::copy(std::begin(tags), std::end(tags), pieces.begin());
    next = std::copy(std::begin(hud), std::end(hud), next);
    *next++ = overlay_fps_chip(client.height);
    *next++ = notice_draw(client.width, client.height);
    *next++ = overlay_ping_chip(client.width, client.height);
    *next++ = pause_draw(client.width, client.height);
    *next++ = hud_build_boxes_draw(client.width, client.height);
    return pieces;
}

void present_begin(Size client) { platform_update_auto_scale(client.width, client.height); }
void present_end() { overlay_fps_sample(); }
