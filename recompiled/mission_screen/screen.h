// The mission screen from start to end: what the player wants, and the pause.
#pragma once
#include "battle/views/view.h"

struct RotLocation;
struct RotMarker;

inline constexpr Ptr<Ram<Ptr<ScreenView>>> rot_screen_view{0x800CC514};
inline constexpr Ptr<Ram<Ptr<RotMarker>>> pause_icons{0x800CD564};  // [8] 0: there was no free marker
inline constexpr Ptr<Transform> pause_matrix{0x800CD584};           // scales the icons to the screen
inline constexpr Ptr<Ram<u32>> rot_phase{0x800CD67C};  // 0 build, 1 and 2 browse, 3 pause begins, 4 pause, 5 lessons
inline constexpr Ptr<Ram<u32>> rot_state{0x800CD808};  // 0 set-up, 1 runs, 2 to 6 leaves
inline constexpr Ptr<Ram<u32>> rot_frames{0x800CD80C};
inline constexpr Ptr<Ram<u32>> rot_milliseconds{0x800CD810};  // 33 a frame; swings, pulses and turns go by it

// Loads and sets up everything behind a loading picture.
constexpr GameRoutine<void(CpuState&)> rot_screen_init{0x800C2040};
// Fades the music out and gives the memory back.
constexpr GameRoutine<void(CpuState&)> rot_screen_leave{0x800C23C4};
// Reads the pads, runs the current phase and shows the frame.
constexpr GameRoutine<void(CpuState&)> rot_screen_frame{0x800C2428};

// --- Browsing --------------------------------------------------------------------------------------
// Leaves the screen with the location's current mission.
constexpr GameRoutine<void(Ptr<RotLocation> location)> rot_mission_choose{0x800C27B0};
// What the player wants, 0 to 8.
constexpr GameRoutine<u32()> rot_pad_command{0x800C3204};
// A frame in which the player looks around: panels, locations, markers.
constexpr GameRoutine<void(CpuState&)> rot_browse{0x800C339C};
// A location's frame: its state, place and yaw, and the player's command.
constexpr GameRoutine<void(Ptr<RotLocation> location, u32 command, bool scene_turns)> rot_location_update{0x800C3820};

// --- The pause -------------------------------------------------------------------------------------
// Gives the first pad that is there to the player.
constexpr GameRoutine<void()> rot_pads_reassign{0x800C6550};
// Stops music and sounds and makes eight turning icons.
constexpr GameRoutine<void(CpuState&)> rot_pause_enter{0x800C65BC};
// Turns them until start is pressed and no pad is missing.
constexpr GameRoutine<void(CpuState&)> rot_pause_step{0x800C6764};
// Draws them, and which pads are missing.
constexpr GameRoutine<void()> rot_pause_draw{0x800C69B8};

// --- Called by address alone -----------------------------------------------------------------------
// A frame of the screen: 0 it goes on, else where the game goes next.
constexpr GameRoutine<u32(CpuState&)> rot_screen_main{0x800C264C};
// Does nothing.
constexpr GameRoutine<void()> rot_empty_routine{0x800C6260};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> first_pause_icon{0x800C1E1C};  // place in front of the camera
inline constexpr Ptr<Point> pause_icon_step{0x800C1E24};   // only x counts
