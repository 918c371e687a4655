// Numbers with icons on a player's display. Each glides to the value that it shows.
#pragma once
#include "eng/match/player.h"
#include "eng/models/model.h"
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "eng/views/view.h"
#include "game/areas/area.h"

inline constexpr Ptr<TextureRef> hud_icons{0x800BDAC0};  // texture of the labels' icons
// [10] cells of the icons: 0 96, 64 96, 64 64, 0 64, 32 96, 96 64, 32 64, 96 96, 0 32, 32 32
inline constexpr Ptr<TexelOffset> hud_icon_cells{0x800BDAC8};

// Clears a label; its digits stay.
constexpr GameRoutine<void(Ptr<HudLabel> label)> eng_hud_label_reset{0x80091634};
// Shows what an area counts.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label, Ptr<Area> area, Ptr<ScreenView> view)> eng_hud_label_setup{
    0x800916AC};
// Shows a number of this unit; null keeps the old picture.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label, Ptr<Actor> unit, Ptr<ScreenView> view)> eng_hud_label_set{
    0x800916F0};
// Moves icon (1), number (2) and the icon's shadow (4).
constexpr GameRoutine<void(Ptr<HudLabel> label, s16 x, s16 y, u16 parts)> eng_hud_label_shift{0x80091774};
// Chooses what the label shows.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label, u32 kind)> eng_hud_label_set_kind{0x800917F8};
// Places a label in its player's part of the screen.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_place{0x80091828};
// As eng_hud_label_update.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_refresh{0x80091A8C};
// Brings the shown number closer to the true one and writes its digits.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_update{0x80091BE0};

// --- Drawing ---------------------------------------------------------------------------------------
// Updates a label after drawing; forgets a unit that is gone.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_poll{0x80091AAC};
// Draws a label and updates it.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_draw{0x80091B3C};
// Draws a label's number, or two.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_text_draw{0x80091E04};
// Prints a number on the screen.
constexpr GameRoutine<void(CpuState&, s32 value, s16 x, s16 y, u32, u32 colour)> eng_hud_text_print{0x80091EE4};
// Prints two numbers: a time, or so many of so many.
constexpr GameRoutine<void(CpuState&, s32 value, s32 second, s16 x, s16 y, bool is_time)> eng_hud_value_pair_print{
    0x80091F58};
// Draws a label's icon, which throbs when the number is low.
constexpr GameRoutine<void(CpuState&, Ptr<HudLabel> label)> eng_hud_label_icon_draw{0x8009200C};
// Whether the third label is shown: the match has crates, or it has an area.
constexpr GameRoutine<bool(Ptr<HudLabel> label)> eng_flag_or_word16{0x8009265C};
// Prints the scores of all teams, one's own on top.
constexpr GameRoutine<void(CpuState&, Ptr<Team> team, Ptr<ScreenView> view)> eng_hud_team_draw{0x8009268C};
// Finds the labels' icons.
constexpr GameRoutine<void()> eng_hud_textures_load{0x80092850};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text number_format{0x80051980};
inline constexpr Text time_format{0x80051984};
inline constexpr Text short_time_format{0x8005198C};  // below 10 seconds
inline constexpr Text share_format{0x80051994};
inline constexpr Text hud_icons_name{0x8005199C};  // name of a texture
