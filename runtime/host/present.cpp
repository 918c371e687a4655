#include "host/present.h"

#include "host/display.h"
#include "host/hooks.h"
#include "host/overlay_chips.h"

Overlays present_overlays(Size client) {
    const OverlayPiece *hud[4]{}, *nametags[6]{};
    hud_frame(client.width, client.height, hud);
    hud_draw_nametags(client.width, client.height, nametags);
    return {nametags[0], nametags[1], nametags[2], nametags[3], nametags[4], nametags[5],
            hud[0], hud[1], hud[2], hud[3],
            overlay_fps_chip(client.height),
            notice_draw(client.width, client.height),
            overlay_ping_chip(client.width, client.height),
            pause_draw(client.width, client.height),
            hud_build_boxes_draw(client.width, client.height)};
}

void present_begin(Size client) { platform_update_auto_scale(client.width, client.height); }
void present_end() { overlay_fps_sample(); }
