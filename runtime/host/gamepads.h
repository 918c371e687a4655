// Game controllers. A player keeps their place when a pad is unplugged and comes back.
#pragma once
#include "host/types.h"

enum class GamepadKind { none = -1, playstation, other };

bool gamepad_init();
GamepadKind gamepad_poll(int first_player);  // fills the pads; the kind of the one that had a new button pressed
inline bool gamepad_fast_forward = false;    // held on any pad at the last poll
GamepadKind gamepad_kind();                  // of the first pad there is
void gamepad_close_all();
