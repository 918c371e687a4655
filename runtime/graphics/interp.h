// The pictures between the game's frames. The GPU front end tells what the game draws and when it shows it; the module
// may then present a vertical blank's pictures itself. Not built yet: it records nothing and presents nothing.
#pragma once
#include "graphics/gpu.h"
#include "graphics/primitive.h"

inline bool interp_active = false;

inline void interp_record(const Primitive&) {}
inline void interp_record_fill(s32 /*x*/, s32 /*y*/, s32 /*width*/, s32 /*height*/, u32 /*colour*/) {}
inline void interp_display_start(const GpuDisplayMode&) {}
inline bool interp_present(const GpuDisplayMode&) { return false; }
inline void interp_reset() {}
