// The two panels: results of a mission, and lessons.
#pragma once
#include "console/image_tables.h"
#include "mission_screen/panels.h"

struct MenuPoint;

inline constexpr auto training_panel_vtable = method_table<kRot, 0x800C1F24, 4>;
inline constexpr Ptr<RotPanel> mission_panel{0x800CC51C};
inline constexpr Ptr<RotPanel> training_panel{0x800CC724};

// Whether the player has won the mission that he looks at.
bool has_won_mission();

inline bool panels_are_hidden() {
    return mission_panel->state == kPanelIsHidden && training_panel->state == kPanelIsHidden;
}

// Draws it.
void rot_mission_panel_draw(CpuState&, Ptr<RotPanel> panel);
// Draws the figures and times of the current mission, or what it says of it.
void rot_mission_panel_draw_stats(CpuState&, Ptr<RotPanel> panel);
// Gives the mission panel its seven icons.
void rot_mission_panel_layout(Ptr<RotPanel> panel);
// Selects the result of a won mission, else the save icon.
void rot_mission_panel_sync(Ptr<RotPanel> panel);
// Draws up to two notes on the last mission, or a hint.
void rot_mission_notes_draw(Ptr<RotPanelItem> item);

// --- The training panel ----------------------------------------------------------------------------
// Makes the training panel.
Ptr<RotPanel> rot_training_panel_construct(Ptr<RotPanel> panel);
// Gives it its nine lessons; locked ones look alike.
void rot_training_panel_layout(Ptr<RotPanel> panel);
// A frame: cross starts an open lesson.
void rot_training_panel_step(CpuState&, Ptr<RotPanel> panel, u32 command);
// Draws it.
void rot_training_panel_draw(Ptr<RotPanel> panel);

// --- Called by address alone -----------------------------------------------------------------------
// Destroys it; flag 1 frees its record.
void rot_training_panel_destroy(CpuState&, Ptr<RotPanel> panel, u32 flags);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text rot_figure_format{0x800C1ECC};
inline constexpr Text rot_short_time_format{0x800C1ED0};  // text, minutes, seconds below 10
inline constexpr Text rot_long_time_format{0x800C1EDC};   // the same from 10 seconds on
inline constexpr Ptr<CaptionPlace> mission_caption_place{0x800C1EE8};
inline constexpr Ptr<CaptionPlace> lesson_caption_place{0x800C1F14};
inline constexpr Ptr<MenuPoint> first_lesson{0x800C1F1C};   // x and y of its icon
inline constexpr Ptr<Ram<s16>> default_notes{0x800C1F44};   // [2] of a mission that was not the last one
inline constexpr Ptr<Ram<u32>> lesson_unlocks{0x800CD4C8};  // [9] level to win first; 0: none for lessons 0 to 3
// [9] for chosen_lesson; lesson text 2 + number is the caption
inline constexpr Ptr<Ram<u32>> lesson_numbers{0x800CD4EC};
