// Numbers with icons on a player's display. Each glides to the value that it shows.
#pragma once
#include "battle/areas/area.h"
#include "battle/match/player.h"
#include "battle/teams/team.h"
#include "battle/units/unit.h"
#include "battle/views/view.h"

enum HudLabelKind : u32 { kLabelStrength, kLabelAmmunition, kLabelArea = 3, kLabelLevelsWon };
enum HudLabelPart : u16 { kLabelIcon = 1, kLabelText = 2, kLabelShadow = 4 };

// Clears a label; its digits stay.
void eng_hud_label_reset(Ptr<HudLabel> label);
// Shows what an area counts.
void eng_hud_label_show_area(CpuState&, Ptr<HudLabel> label, Ptr<Area> area, Ptr<ScreenView> view);
// Shows a number of this unit; null keeps the old picture.
void eng_hud_label_show_unit(CpuState&, Ptr<HudLabel> label, Ptr<Actor> unit, Ptr<ScreenView> view);
// Moves some HudLabelParts.
void eng_hud_label_shift(Ptr<HudLabel> label, s16 x, s16 y, u16 parts);
// Chooses what the label shows.
void eng_hud_label_set_kind(CpuState&, Ptr<HudLabel> label, u32 kind);
// Whether the third label is shown: the match has crates, or it has an area.
bool eng_hud_label_is_shown(Ptr<HudLabel> label);
// Finds the labels' icons.
void eng_hud_label_icons_load();

// --- Drawing ---------------------------------------------------------------------------------------
// Draws a label and updates it.
void eng_hud_label_draw(CpuState&, Ptr<HudLabel> label);
// Prints a number on the screen.
void eng_hud_number_print(CpuState&, s32 value, s16 x, s16 y, u32, u32 colour);
// Prints two numbers: a time, or so many of so many.
void eng_hud_numbers_print(CpuState&, s32 value, s32 second, s16 x, s16 y, bool is_time);
// Prints the scores of all teams, one's own on top.
void eng_hud_scores_draw(CpuState&, Ptr<Team> team, Ptr<ScreenView> view);
