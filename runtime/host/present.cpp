#include "host/present.h"

#include "host/hooks.h"

Overlays present_overlays(Size client) {
    const OverlayPiece *hud[4]{}, *nametags[6]{};
    hud_frame(client.width, client.height, hud);
    hud_draw_nametags(client.width, client.height, nametags);
    return {nametags[0], nametags[1], nametags[2], nametags[3], nametags[4], nametags[5],
            hud[0], hud[1], hud[2], hud[3],
            notice_draw(client.width, client.height),
            pause_draw(client.width, client.height),
            hud_build_boxes_draw(client.width, client.height)};
}

void present_begin(Size) {}
void present_end() {}
