// Draws the views of a frame, and finds out what is in sight.
#pragma once
#include "eng/match/player.h"
#include "eng/views/view.h"

inline constexpr Ptr<Ram<u32>> seen_sectors{0x800BDF50};  // [2] visible_sectors of all views of this frame together

// Draws the black lines between two or four views.
constexpr GameRoutine<void()> eng_view_dividers_draw{0x800A07E8};
// Builds all views and shows the frame; the pause menu runs in here.
constexpr GameRoutine<void(CpuState&)> eng_views_draw{0x800A0958};

// --- What is in sight ------------------------------------------------------------------------------
// Whether any view of this frame shows the sector of a point.
constexpr GameRoutine<bool(Ptr<ShortVector> position)> eng_sector_visible_at{0x8008C248};
// Finds the sectors in view: their ground alone, or with what stands on it.
constexpr GameRoutine<void(bool with_objects)> eng_sector_visibility_build{0x800A50F8};
// Computes the planes that bound what the view sees.
constexpr GameRoutine<void(Ptr<ScreenView> view)> eng_view_frustum_planes{0x800AAA14};
// Beyond which of the view's four sides a sphere lies; 0: perhaps in sight.
constexpr GameRoutine<u32(Ptr<ShortVector> centre, s32 radius)> eng_cull_sphere{0x800AF2F4};

// --- Called by address alone -----------------------------------------------------------------------
// Moves the player's camera and sets up the projection.
constexpr GameRoutine<void(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<TeamInfo> player)>
    eng_view_prepare{0x800A3360};
// Draws all that a player sees.
constexpr GameRoutine<void(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<TeamInfo> player)>
    eng_frame_step{0x800A3480};
