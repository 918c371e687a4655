// Draws the views of a frame, and finds out what is in sight.
#pragma once
#include "eng/match/player.h"
#include "eng/views/view.h"

inline constexpr Ptr<Ram<u32>> seen_sectors{0x800BDF50};  // [2] visible_sectors of all views of this frame together

// Draws the black lines between two or four views.
void eng_view_dividers_draw();
// Builds all views and shows the frame; the pause menu runs in here.
void eng_views_draw(CpuState&);

// --- What ScreenView::prepare and ScreenView::draw name ----------------------------------------------
// Moves the player's camera and sets up the projection.
void eng_view_prepare(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<TeamInfo> player);
// Draws all that a player sees.
void eng_frame_step(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<TeamInfo> player);

// --- What is in sight ------------------------------------------------------------------------------
// Whether any view of this frame shows the sector of a point.
bool eng_sector_visible_at(Ptr<ShortVector> position);
// Finds the sectors in view: their ground alone, or with what stands on it.
void eng_sector_visibility_build(bool with_objects);
// Computes the planes that bound what the view sees.
void eng_view_frustum_planes(Ptr<ScreenView> view);
// Beyond which of the view's four sides a sphere lies; 0: perhaps in sight.
u32 eng_cull_sphere(Ptr<ShortVector> centre, s32 radius);
