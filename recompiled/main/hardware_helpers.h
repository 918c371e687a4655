// Small calls to the graphics processor and the sound chip, beside their libraries.
#pragma once
#include "console/calls.h"
#include "main/gpu_environments.h"

// Colour tables in VRAM. The id is how primitives name one.
u16 sdk_gpu_clut_id(u32 x, u32 y);
u16 sdk_gpu_load_clut(CpuState&, Ptr<Ram<u32>> colours, u32 x, u32 y);    // 256 of them
u16 sdk_gpu_load_clut16(CpuState&, Ptr<Ram<u32>> colours, u32 x, u32 y);  // 16

enum VideoMode : u32 { kNtsc, kPal };
u32 sdk_set_video_mode(u32 mode);  // the old one
u32 sdk_get_video_mode();

Ptr<DrawEnv> sdk_gpu_set_def_draw_env(Ptr<DrawEnv>, s16 x, s16 y, s16 w, s32 h);

void sdk_spu_set_voice_pitch(u32 voice, u16 pitch);
