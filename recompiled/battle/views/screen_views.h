// Where each view lies on the screen, and its projection.
#pragma once
#include "battle/views/view.h"

// Clears all ScreenViews and makes them free.
void eng_screen_views_init();
// The next free ScreenView.
Ptr<ScreenView> eng_screen_view_new();
// Finds out what of the view lies on the display.
void eng_screen_view_clip(Ptr<ScreenView> view);
// Sets up the projection into this view.
void eng_screen_view_project(Ptr<ScreenView> view);
// Makes the GPU draw into this view, before all that the view has.
void eng_screen_view_draw_into(Ptr<ScreenView> view);
// Gives a view its place: the whole screen, or that of its number.
void eng_screen_view_place(Ptr<ScreenView> view, bool is_split, u8 number);
// Makes the GPU draw into the whole frame again.
void eng_draw_into_whole_frame();
