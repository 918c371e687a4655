// Diagnosis of chosen frames: VG_GPU_TRACE=100,200:2 logs what the graphics processor does in the frames 100 to 103,
// 200 and 201, and writes every texture block it draws as a PNG file named by its hash.
#pragma once
#include "graphics/primitive.h"

void gpu_trace_frame(u64 vblank);  // the number of the frame that begins
bool gpu_trace_active();
void gpu_trace_record(const Primitive&);

// What a texture is known by, here and to the button prompts. The mask bit and the texture window do not count.
u64 texel_block_hash(const DrawState&, u32 u, u32 v, u32 width, u32 height);
