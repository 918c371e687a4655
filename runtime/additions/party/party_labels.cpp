#include "additions/party/party_labels.h"

#include "menus/drawing.h"

namespace {

constexpr s32 kHintRow = 222;
constexpr u32 kHostColour = 0x1870E0, kReadyColour = 0x60D070, kLeftColour = 0xA0A0A0;

struct Label {
    const char* words = "";
    u32 colour = kPlainColour;
};
Label label_of(const Party& party, int player, PlayerSet gone) {
    if (player == 0) return {"HOST", kHostColour};
    if (has(gone, player)) return {"LEFT", kLeftColour};
    if (party.is_ready(player)) return {"READY", kReadyColour};
    return {};
}

}  // namespace

void draw_party_labels(const Party& party, int players, PlayerSet gone) {
    if (party.stage() == PartyStage::chooses_battle)
        return draw_words(*small_font, 320, kHintRow, "PLAYER 1 PICKS THE BATTLE");
    if (party.stage() != PartyStage::chooses_sides) return;
    draw_words(*small_font, 320, kHintRow,
               party.all_are_ready() ? "PLAYER 1 CAN START THE BATTLE" : "PICK A COLOUR AND GET READY");
    for (int player = 0; player < std::min(players, 4); ++player) {
        const MenuPlayerSlot& slot = player_slots[u32(player)];
        const Label label = label_of(party, player, gone);
        draw_words(*small_font, slot.x + 129, slot.y - 13, label.words, 0, label.colour);
    }
}
