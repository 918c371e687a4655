// The row of team members on a player's display: their health, what they do and need.
#pragma once
#include "eng/match/player.h"
#include "eng/models/model.h"
#include "eng/units/unit.h"
#include "eng/views/view.h"

inline constexpr Ptr<Ram<u32>> hides_team_row{0x800B9C38};     // not 0: no team row is drawn
inline constexpr Ptr<TextureRef> team_row_icons{0x800BD9C0};   // texture of the status icons
inline constexpr Ptr<TextureRef> team_row_gauges{0x800BD9C8};  // texture of the health gauges

// Clears a player's team row.
constexpr GameRoutine<void(Ptr<TeamRowMarker> marker)> eng_tint_reset{0x8007937C};
// Places the team row in the player's part of the screen.
constexpr GameRoutine<void(Ptr<TeamRowMarker> marker, Ptr<TeamInfo> player, Ptr<Unit> unit)> eng_hud_label_layout{
    0x800793A8};
// Finds the textures of the team row.
constexpr GameRoutine<void()> eng_hud_icons_load{0x8007946C};
// Ties the team row to a player's unit.
constexpr GameRoutine<void(Ptr<TeamRowMarker> marker, Ptr<TeamInfo> player, Ptr<Unit> unit, Ptr<ScreenView> view)>
    eng_hud_label_init{0x800794E8};
// Draws the team row: its members and what it builds.
constexpr GameRoutine<void(CpuState&, Ptr<TeamRowMarker> marker)> eng_team_phase_step{0x80079510};
// Draws a member's health. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<void(CpuState&, Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<Ram<s16>> point, u32)>
    eng_hud_member_gauge_draw{0x80079A14};
// Draws a member's status icon.
constexpr GameRoutine<void(Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<Ram<s16>> point, s32 status)>
    eng_hud_member_icon_draw{0x8007A044};
// What a member does or needs, as an icon number; -1: nothing.
constexpr GameRoutine<void(Ptr<TeamRowMarker> marker, Ptr<Actor> member, Ptr<Ram<u32>> gauge, Ptr<Ram<s32>> status)>
    eng_hud_member_status{0x8007A208};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text team_row_icons_name{0x800511BC};            // name of a texture
inline constexpr Text team_row_gauges_name{0x800511C8};           // name of a texture
inline constexpr Ptr<TexelOffset> status_icon_cells{0x800B9C1C};  // [7] cell of each status, 0 to 6
