// The mission screen waits until the player's pad is back.
#pragma once
#include "battle/views/view.h"

struct RotMarker;

inline constexpr Ptr<Ram<Ptr<RotMarker>>> pause_icons{0x800CD564};  // [8] 0: there was no free marker
inline constexpr Ptr<Transform> pause_matrix{0x800CD584};           // scales the icons to the screen

// Gives the first pad that is there to the player.
void rot_pads_reassign();
// Stops music and sounds and makes eight turning icons.
void rot_pause_enter(CpuState&);
// Turns them until start is pressed and no pad is missing.
void rot_pause_step(CpuState&);
// Draws them, and which pads are missing.
void rot_pause_draw();

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> first_pause_icon{0x800C1E1C};  // place in front of the camera
inline constexpr Ptr<Point> pause_icon_step{0x800C1E24};   // only x counts
