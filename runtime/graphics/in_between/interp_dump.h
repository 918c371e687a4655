// Which records of two frames were paired, written to the log once: VG_INTERP_DUMP=VBLANK,X1,Y1,X2,Y2 asks for those
// whose centres lie in the box, from that vertical blank on.
#pragma once
#include "graphics/in_between/interp_motion.h"

void interp_dump(const InterpFrame& previous, const InterpFrame& newest, InterpList old, InterpList now);
