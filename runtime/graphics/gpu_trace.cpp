#include "graphics/gpu_trace.h"

void gpu_trace_frame(u64) {}
bool gpu_trace_active() { return false; }
void gpu_trace_record(const Primitive&) {}
