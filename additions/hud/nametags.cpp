#include "additions/hud/display_frame.h"
#include "additions/hud/picture_corners.h"
#include "host/environment.h"
#include "host/hooks.h"
#include "host/text.h"
#include "online/online.h"

#include <cmath>

namespace {

struct Nametag {
    std::string text;
    bool is_me = false;
    s32 unit = 0;
    friend bool operator==(const Nametag&, const Nametag&) = default;
};

// By player; VG_NAMETAGS has names for a battle that is not online.
std::vector<Nametag> find_names() {
    static const std::optional<std::string> test = environment("VG_NAMETAGS");
    std::vector<Nametag> names;
    if (test) {
        for (const std::string_view name : split(*test, ",")) names.push_back({std::string(name), names.empty()});
    } else {
        const PlayerList list = net_get_players();
        for (int i = 0; i < list.count; ++i)
            names.push_back({list.players[std::size_t(i)].name, list.players[std::size_t(i)].is_me});
    }
    if (names.size() > kMostPlayers) names.resize(kMostPlayers);
    return names;
}

void draw(OverlayCanvas& canvas, const Nametag& tag) {
    constexpr s32 kOutline = 2;
    const auto size = [&](u32 length) { return (length + 2 * kOutline) * u32(tag.unit); };
    canvas.begin(size(display_letters.width(tag.text)), size(display_letters.height));
    canvas.write(display_letters, tag.text, kOutline * tag.unit, (kOutline + s32(display_letters.above)) * tag.unit,
                 u32(tag.unit), premultiplied(tag.is_me ? 0xFFD84A : 0xFFFFFF), TextLook::outlined);
}

}  // namespace

void hud_draw_nametags(u32 width, u32 height, const OverlayPiece* out[6]) {
    static PerPlayer<KeptOverlay<Nametag>> overlays;
    if (!battle_is_seen() || width == 0 || height == 0) return;
    const PictureCorners corners({width, height});
    std::vector<Nametag> names = find_names();
    for (std::size_t i = 0; i < names.size(); ++i) {
        const std::optional<PicturePoint> head = shown_head(u32(i));
        if (!head || names[i].text.empty()) continue;
        if (names[i].is_me) names[i].text += "*";
        names[i].unit = corners.unit;
        OverlayPiece* piece = overlays[i].show(names[i], [&](OverlayCanvas& canvas) { draw(canvas, names[i]); });
        const s32 piece_width = s32(piece->width), piece_height = s32(piece->height);
        piece->x = corners.left + s32(std::lround(head->x * f32(corners.width()))) - piece_width / 2;
        piece->y = corners.top + s32(std::lround(head->y * f32(corners.height()))) - piece_height;
        const bool is_inside = piece->x + piece_width > corners.left && piece->x < corners.right &&
                               piece->y + piece_height > corners.top && piece->y < corners.bottom;
        if (is_inside) out[i] = piece;
    }
}
