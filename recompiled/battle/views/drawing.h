// Draws the views of a frame, and finds out what is in sight.
#pragma once
#include "battle/match/player.h"
#include "battle/views/view.h"

inline constexpr Ptr<Ram<u32>> seen_sectors{0x800BDF50};  // [2] visible_sectors of all views of this frame together

// Draws the black lines between two or four views.
void eng_view_dividers_draw();
// Views are built with the stack in the scratchpad, the pause menu without. Here the stack stays where it is, but
// others read whether it is there.
void mark_stack(CpuState&, bool is_in_scratchpad);
// Builds all views and shows the frame; the pause menu runs in here.
void eng_views_draw(CpuState&);

// --- What ScreenView::prepare and ScreenView::draw name ----------------------------------------------
// Moves the player's camera and sets up the projection.
void eng_view_move_camera(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<MatchPlayer> player);
// Draws all that a player sees.
void eng_view_draw(CpuState&, Ptr<ScreenView> screen_view, Ptr<Camera> camera, Ptr<MatchPlayer> player);

// --- What is in sight ------------------------------------------------------------------------------
// Whether any view of this frame shows the sector of a point.
bool eng_is_in_sight(Ptr<ShortVector> position);
// Finds the sectors in view: their ground alone, or with what stands on it.
void eng_view_find_sectors(bool with_objects);
// Computes the planes that bound what the view sees.
void eng_view_find_planes(Ptr<ScreenView> view);
// Beyond which of the view's four sides a sphere lies; 0: perhaps in sight.
u32 eng_view_sides_beyond(Ptr<ShortVector> centre, s32 radius);
