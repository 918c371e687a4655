#include "additions/party/party_labels.h"

#include "additions/party/party_boxes.h"
#include "menus/drawing.h"
#include "sys/options.h"

PartyLabel party_label(const Party& party, int player, PlayerSet gone) {
    if (player == 0) return {"HOST", 0x1870E0};
    if (has(gone, player)) return {"LEFT", 0xA0A0A0};
    if (party.is_ready(player)) return {"READY", 0x60D070};
    return {};
}

static void draw_hint(std::string_view words) { draw_words(*small_font, 320, 222, words); }

void draw_party_labels(const Party& party, int players, PlayerSet gone) {
    if (party.stage() == PartyStage::chooses_battle) return draw_hint("PLAYER 1 PICKS THE BATTLE");
    if (party.stage() != PartyStage::chooses_sides) return;
    draw_hint(party.all_are_ready() ? "PLAYER 1 CAN START THE BATTLE" : "PICK A COLOUR AND GET READY");
    if (players > int(kPlayersAtOnce)) return draw_party_boxes(party, players, gone);
    for (int player = 0; player < players; ++player) {
        const MenuPlayerSlot& slot = player_slots[u32(player)];
        const auto [words, colour] = party_label(party, player, gone);
        draw_words(*small_font, slot.x + 129, slot.y - 13, words, 0, colour);
    }
}
