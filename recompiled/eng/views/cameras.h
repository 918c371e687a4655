// Players' cameras: modes, and how they follow what they look at.
#pragma once
#include "eng/match/player.h"
#include "eng/objects/world_object.h"
#include "eng/views/view.h"

// Sets the camera mode that the player has chosen, or that of a rider.
constexpr GameRoutine<void(Ptr<TeamInfo> player)> eng_player_camera_mode{0x8009E50C};
// Puts all cameras back and makes them free.
constexpr GameRoutine<void()> eng_view_records_reset{0x8009F6B4};
// The next free camera.
constexpr GameRoutine<Ptr<Camera>()> eng_view_record_new{0x8009F714};
// Changes the camera's mode and with it distance, height and speed.
constexpr GameRoutine<void(Ptr<Camera> camera, u32 mode)> eng_camera_set_mode{0x8009FA04};
// Looks around: moves the point looked at, no farther than the radius.
constexpr GameRoutine<void(Ptr<Camera> camera, s32 x, s32 z, s32 radius)> eng_view_pan{0x800A0420};

// --- Motion ----------------------------------------------------------------------------------------
// Makes the camera's matrices, for the GTE and for whoever draws.
constexpr GameRoutine<void(Ptr<Camera> camera)> eng_view_project{0x8009F748};
// A camera's frame: follows the object, if any, as its mode says.
constexpr GameRoutine<void(CpuState&, Ptr<Camera> camera, Ptr<WorldObject> object)> eng_view_update{0x8009FB00};
// Looks at an object from its front; hills turn it or raise the camera.
constexpr GameRoutine<void(CpuState&, Ptr<Camera> camera, Ptr<Point> point, Ptr<WorldObject> object)>
    eng_view_face_object{0x800A0540};

// --- Its own data ----------------------------------------------------------------------------------
// [10] code addresses in eng_camera_set_mode by mode. Which is not known
inline constexpr Ptr<Ram<u32>> camera_presets{0x80051A2C};
inline constexpr Ptr<Point> free_camera_step{0x80051A54};  // forward, for the free camera
inline constexpr Ptr<Ram<u32>> camera_blocks{0x80051A5C};  // [10] by camera mode, code in eng_view_update
