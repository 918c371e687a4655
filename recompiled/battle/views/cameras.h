// Players' cameras: modes, and how they follow what they look at.
#pragma once
#include "battle/match/player.h"
#include "battle/objects/world_object.h"
#include "battle/views/view.h"

// Sets the camera mode that the player has chosen, or that of a rider.
void eng_player_camera_mode(Ptr<MatchPlayer> player);
// Puts all cameras back and makes them free.
void eng_cameras_init();
// The next free camera.
Ptr<Camera> eng_camera_new();
// Changes the camera's mode and with it distance, height and speed.
void eng_camera_set_mode(Ptr<Camera> camera, u32 mode);
// Something is shown to the player, between black bars and without the display.
inline bool is_letterboxed(const Camera& camera) {
    return camera.mode == kCameraOfPoint || camera.mode == kCameraOfScene;
}
// Looks around: moves the point looked at, no farther than the radius.
void eng_camera_pan(Ptr<Camera> camera, s32 x, s32 z, s32 radius);

// --- Motion ----------------------------------------------------------------------------------------
// Makes the camera's matrices, for the GTE and for whoever draws.
void eng_camera_find_matrices(CpuState&, Ptr<Camera> camera);
// A camera's frame: follows the object, if any, as its mode says.
void eng_camera_update(CpuState&, Ptr<Camera> camera, Ptr<WorldObject> object);
// Looks at an object from its front; hills turn it or raise the camera.
void eng_camera_face_object(CpuState&, Ptr<Camera> camera, Ptr<Point> point, Ptr<WorldObject> object);
