// Draws the mission screen and moves its camera.
#pragma once
#include "battle/views/view.h"

struct MenuPoint;
struct RotLocation;
struct RotPicture;

// Where the mission screen is seen from
struct RotCamera {
    Point position;  // moves on the way to and from location 7
    Point angles;    // pitch, yaw, roll
};
static_assert(sizeof(RotCamera) == 16);

// What the mission screen shows now
struct RotScene {
    Ram<u16> turn;         // of the scene; 4096 is a full turn
    Ram<u16> wanted_turn;  // may be 4096; while they differ no location can be left
    Ram<s32> turn_step;    // disc; most a location turns a frame, the scene a quarter
    Ram<u32> unused;
    Ram<Ptr<RotLocation>> location;  // that the player looks at
    Ram<u32> refusal_delay;          // frames until a refusal can be heard again
    Ram<s32> flight_progress;        // of the way to or from location 7; gives the speed
    Point view_positions[2];         // of the camera: for locations 0 to 6, and for 7
    Point view_angles[2];            // likewise
};
static_assert(sizeof(RotScene) == 56);

inline constexpr Ptr<Ram<Ptr<Camera>>> rot_view{0x800CC518};  // the camera
inline constexpr Ptr<RotCamera> rot_camera{0x800CC92C};
// [7] corners 0, 3, 4, 5 clockwise from the upper left; 1, 2 their ends; 6 the sides
inline constexpr Ptr<RotPicture> selection_pictures{0x800CD5A8};
inline constexpr Ptr<Ram<u32>> flight_length_squared{0x800CD738};  // read by nobody
// of the camera on its way to or from location 7, 4096 is 1.0
inline constexpr Ptr<ShortVector> flight_direction{0x800CD814};

// Puts the locations in their places, the last played one in front.
void rot_scene_build();
// Draws a frame: scene, panels, names, hints, arrows.
void rot_scene_draw(CpuState&);
// Draws the frame around the current mission's marker.
void rot_draw_selection_frame();
// The camera sets out to or from location 7.
void rot_camera_flight_start(Ptr<RotLocation> location, u32);
// A frame of that way; at its end the location opens.
void rot_camera_flight_step(Ptr<RotLocation> location);

// --- For the rest of the screen --------------------------------------------------------------------
u16 turn_to_front(const RotLocation&);  // of the scene, so that the player sees it

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> marker_box{0x800C1DD4};         // [8] corners around which the selection frame lies
inline constexpr Ptr<MenuPoint> frame_minimum{0x800C1E14};  // x, y to begin the search with
inline constexpr Ptr<MenuPoint> frame_maximum{0x800C1E18};  // likewise
inline constexpr Ptr<RotScene> rot_scene{0x800CCB5C};       // turn_step is from the disc
