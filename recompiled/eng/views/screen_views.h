// Where each view lies on the screen, and its projection.
#pragma once
#include "eng/views/view.h"

// Clears all ScreenViews and makes them free.
constexpr GameRoutine<void()> eng_view_table_reset{0x800AA7D0};
// The next free ScreenView.
constexpr GameRoutine<Ptr<ScreenView>()> eng_view_record_new_b{0x800AA804};
// Finds out what of the view lies on the display.
constexpr GameRoutine<void(Ptr<ScreenView> view)> eng_viewport_clip{0x800AA838};
// Sets up the projection into this view.
constexpr GameRoutine<void(Ptr<ScreenView> view)> eng_viewport_setup{0x800AA968};
// Makes the GPU draw into this view, before all that the view has.
constexpr GameRoutine<void(Ptr<ScreenView> view)> eng_display_setup{0x800AAB60};
// Gives a view its place: the whole screen, or that of its number.
constexpr GameRoutine<void(Ptr<ScreenView> view, bool is_split, u8 number)> eng_drawenv_setup{0x800AAC8C};
// Makes the GPU draw into the whole frame again.
constexpr GameRoutine<void()> eng_frame_buffers_setup{0x800AAE40};
