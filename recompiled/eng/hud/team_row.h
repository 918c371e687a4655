// The row of team members on a player's display: their health, what they do and need.
#pragma once
#include "eng/match/player.h"
#include "eng/units/unit.h"
#include "eng/views/view.h"

inline constexpr Ptr<Ram<u32>> hides_team_row{0x800B9C38};  // not 0: no team row is drawn

// Where the next member is drawn
struct TeamRowPlace {
    Ram<s16> x, y;
};

// Clears a player's team row.
void eng_tint_reset(Ptr<TeamRowMarker> marker);
// Places the team row in the player's part of the screen.
void eng_hud_label_layout(Ptr<TeamRowMarker> marker, Ptr<TeamInfo> player, Ptr<Unit> unit);
// Finds the textures of the team row.
void eng_hud_icons_load();
// Ties the team row to a player's unit.
void eng_hud_label_init(Ptr<TeamRowMarker> marker, Ptr<TeamInfo> player, Ptr<Unit> unit, Ptr<ScreenView> view);
// Draws the team row: its members and what it builds.
void eng_team_phase_step(CpuState&, Ptr<TeamRowMarker> marker);
// Draws a member's health. The player's disc has the game's own picture of it.
constexpr GameRoutine<void(CpuState&, Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<TeamRowPlace> place, u32)>
    eng_hud_member_gauge_draw{0x80079A14};
// Draws a member's status icon.
void eng_hud_member_icon_draw(Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<TeamRowPlace> place, s32 status);
// What a member does or needs, as an icon number; -1: nothing. The marker gets the colour of its gauge.
void eng_hud_member_status(Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<Ram<u32>>, Ptr<Ram<s32>> status);
