// The two panels: results of a mission, and lessons.
#pragma once
#include "console/calls.h"

struct CaptionPlace;
struct MenuPoint;
struct RotPanel;
struct RotPanelItem;

inline constexpr Ptr<VirtualSlot> training_panel_vtable{0x800C1F24};  // [4]
inline constexpr Ptr<RotPanel> mission_panel{0x800CC51C};
inline constexpr Ptr<RotPanel> training_panel{0x800CC724};

// Draws it.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel)> rot_mission_panel_draw{0x800C9338};
// Draws the figures and times of the current mission, or what it says of it.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel)> rot_mission_panel_draw_stats{0x800C98A4};
// Gives the mission panel its seven icons.
constexpr GameRoutine<void(Ptr<RotPanel> panel)> rot_mission_panel_layout{0x800C9C7C};
// Selects the result of a won mission, else the save icon.
constexpr GameRoutine<void(Ptr<RotPanel> panel)> rot_mission_panel_sync{0x800CA294};
// Draws the arrows to its other pages.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel)> rot_mission_panel_draw_pages{0x800CA368};
// Draws up to two notes on the last mission, or a hint.
constexpr GameRoutine<void(Ptr<RotPanelItem> item)> rot_mission_notes_draw{0x800CB0E8};

// --- The training panel ----------------------------------------------------------------------------
// Makes the training panel.
constexpr GameRoutine<Ptr<RotPanel>(Ptr<RotPanel> panel)> rot_training_panel_construct{0x800CA4AC};
// Gives it its nine lessons; locked ones look alike.
constexpr GameRoutine<void(Ptr<RotPanel> panel)> rot_training_panel_layout{0x800CA510};
// A frame: cross starts an open lesson.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel, u32 command)> rot_training_panel_step{0x800CA7F8};
// Draws it.
constexpr GameRoutine<void(Ptr<RotPanel> panel)> rot_training_panel_draw{0x800CA930};
// Whether the selected lesson is open.
constexpr GameRoutine<bool(Ptr<RotPanel> panel)> rot_training_lesson_available{0x800CAA38};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys it; flag 1 frees its record.
constexpr GameRoutine<void(CpuState&, Ptr<RotPanel> panel, u32 flags)> rot_training_panel_destroy{0x800CA4E8};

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
