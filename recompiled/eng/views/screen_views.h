// Where each view lies on the screen, and its projection.
#pragma once
#include "eng/views/view.h"

// Clears all ScreenViews and makes them free.
void eng_view_table_reset();
// The next free ScreenView.
Ptr<ScreenView> eng_view_record_new_b();
// Finds out what of the view lies on the display.
void eng_viewport_clip(Ptr<ScreenView> view);
// Sets up the projection into this view.
void eng_viewport_setup(Ptr<ScreenView> view);
// Makes the GPU draw into this view, before all that the view has.
void eng_display_setup(Ptr<ScreenView> view);
// Gives a view its place: the whole screen, or that of its number.
void eng_drawenv_setup(Ptr<ScreenView> view, bool is_split, u8 number);
// Makes the GPU draw into the whole frame again.
void eng_frame_buffers_setup();
