// Finds for the records of a frame those of the frame before that show the same things, from the surest pair to the
// loosest. The game gives its records no names, draws them in changing order, and many look alike.
#pragma once
#include "graphics/in_between/interp_records.h"

void interp_match(InterpFrame& previous, InterpFrame& newest);  // the newest frame's records get partners and motion
