#include "additions/party/party_boxes.h"

#include "additions/party/party_labels.h"
#include "additions/six/six_players.h"
#include "additions/six/teams.h"
#include "battle/drawing/polygons.h"
#include "host/pads.h"
#include "menus/drawing.h"
#include "menus/images.h"
#include "sys/options.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kPlaces = int(kPlayersAtOnce);

u32 sides_taken(int but_by) {
    u32 taken = 0;
    for (u32 i = 0; i < kPlayersAtOnce; ++i) taken |= 1u << player_slots[i].side;
    for (int i = 0; i < int(six_players.sides.size()); ++i)
        if (const int side = six_players.sides[std::size_t(i)]; i != but_by && side >= 0) taken |= 1u << side;
    return taken;
}

}  // namespace

// The four others do not know of them: who has their side now, keeps it.
bool choose_added_sides(const PerPlayer<u16>& pressed, int players) {
    constexpr u32 kFlash = 0xFFFFFF, kFades = 0x0A0A0A;
    bool has_chosen = false;
    for (int i = 0; i < players - kPlaces; ++i) {
        int& side = six_players.sides[std::size_t(i)];
        u32& colour = six_players.side_colours[std::size_t(i)];
        const u16 buttons = pressed[std::size_t(kPlaces + i)];
        const int direction = buttons & kPadLeft ? -1 : 1;
        const int start = buttons & (kPadLeft | kPadRight) ? side + kSides + direction : std::max(side, 0);
        const int before = std::exchange(side, free_side(sides_taken(i), start % kSides, direction));
        const bool is_new = before >= 0 && side != before;
        colour = is_new ? kFlash : std::max(colour, kPlainColour + kFades) - kFades;
        has_chosen |= is_new;
    }
    return has_chosen;
}

// --- The boxes ----------------------------------------------------------------------------------------------------

namespace {

constexpr s32 kWidth = 84, kHeight = 54;

void draw_side(u32 side, u32 colour, s32 x, s32 y) {
    constexpr u32 kFirstSideImage = 47;
    const MenuImage& image = menu_images[kFirstSideImage + side];
    const u32 left = image.u & 0xFF, right = left + image.width - 1u;
    const u32 top = (image.v & 0xFFu) << 8, bottom = top + ((image.height - 1u) << 8);
    ordering_draw(kTopLayer, {kDrawQuad | kDrawTextured | colour,                               //
                              packet_pair(x, y), u32(image.clut) << 16 | top | left,            //
                              packet_pair(x + kWidth, y), u32(image.page) << 16 | top | right,  //
                              packet_pair(x, y + kHeight), bottom | left,                       //
                              packet_pair(x + kWidth, y + kHeight), bottom | right});
}

void draw_side_arrows(s32 x, s32 y) {
    constexpr u32 kLeftArrow = 254;
    constexpr s32 kGap = 6;
    draw_arrows(x - kWidth / 2 - kGap - menu_images[kLeftArrow].width, x + kWidth / 2 + kGap, y);
}

void draw_box(const Party& party, int player, PlayerSet gone, s32 x, s32 y) {
    draw_words(*medium_font, x, y, "PLAYER " + std::to_string(player + 1));
    const bool has_place = player < kPlaces;
    const std::size_t added = std::size_t(player - kPlaces);
    const int side = has_place ? player_slots[u32(player)].side : six_players.sides[added];
    const u32 colour = has_place ? player_slots[u32(player)].colour.get() : six_players.side_colours[added];
    if (side >= 0) draw_side(u32(side), colour, x - kWidth / 2, y + 14);
    const auto [words, label_colour] = party_label(party, player, gone);
    draw_words(*small_font, x, y + 73, words, kTextCentred, label_colour);
    if (!has(gone, player) && !party.is_ready(player)) draw_side_arrows(x, y + 33);
}

}  // namespace

// In two rows of at most three.
void draw_party_boxes(const Party& party, int players, PlayerSet gone) {
    constexpr int kInRow = 3;
    for (int player = 0; player < players; ++player) {
        const int row = player / kInRow, in_row = std::min(players - kInRow * row, kInRow);
        const s32 first = in_row == 2 ? 290 : 204;
        draw_box(party, player, gone, first + 173 * (player % kInRow), row ? 120 : 18);
    }
}
