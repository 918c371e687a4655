// The players of an online game, one below the other: names, how they are, how fast they answer.
#pragma once
#include "additions/hud/display_frame.h"
#include "online/online.h"

struct PlayerRow {
    std::string name{}, status{};
    u32 status_colour = 0xFFFFFF;
    bool is_me = false, is_out = false;
    std::optional<TeamSeen> team{};  // none: they have not been in this battle
    bool shows_numbers = true;       // and not only their colour
    friend bool operator==(const PlayerRow&, const PlayerRow&) = default;
};
std::vector<PlayerRow> player_rows(const PlayerList&, const std::map<u32, PlayerSeen>&, bool shows_others_numbers);
std::vector<PlayerRow> player_rows_from_text(std::string_view text, const std::map<u32, PlayerSeen>&);

struct PlayerListShown {
    std::vector<PlayerRow> rows;
    s32 unit;
    friend bool operator==(const PlayerListShown&, const PlayerListShown&) = default;
};
void draw_player_list(OverlayCanvas&, const PlayerListShown&);
