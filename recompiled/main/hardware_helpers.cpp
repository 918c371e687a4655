#include "main/hardware_helpers.h"

#include "console/io.h"

static constexpr Ptr<Ram<u32>> video_mode{0x80033EA8};
static constexpr Ptr<Ram<IoPtr<u16>>> sound_chip{0x80034448};

u16 sdk_gpu_clut_id(u32 x, u32 y) { return u16(y << 6 | (x >> 4 & 0x3F)); }

static u16 load_colours(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y, s16 count) {
    const StackLocal<GpuRect> rect(cpu);
    rect->x = s16(x);
    rect->y = s16(y);
    rect->w = count;
    rect->h = 1;
    sdk_gpu_load_image(cpu, rect, colours);
    return sdk_gpu_clut_id(x, y);
}
u16 sdk_gpu_load_clut(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y) {
    return load_colours(cpu, colours, x, y, 256);
}
u16 sdk_gpu_load_clut16(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y) {
    return load_colours(cpu, colours, x, y, 16);
}

u32 sdk_set_video_mode(u32 mode) {
    const u32 old = *video_mode;
    *video_mode = mode;
    return old;
}
u32 sdk_get_video_mode() { return *video_mode; }

Ptr<DrawEnv> sdk_gpu_set_def_draw_env(Ptr<DrawEnv> env, s16 x, s16 y, s16 w, s32 h) {
    const s32 most_lines = *video_mode == kNtsc ? 256 : 288;
    env->clip.x = env->offset_x = x;
    env->clip.y = env->offset_y = y;
    env->clip.w = w;
    env->clip.h = s16(h);
    env->texture_window.x = env->texture_window.y = env->texture_window.w = env->texture_window.h = 0;
    env->texture_page = 10;
    env->dither = 1;
    env->draw_on_display = h <= most_lines;  // a higher picture is interlaced, and drawn a field at a time
    env->has_background = env->r = env->g = env->b = 0;
    return env;
}

void sdk_spu_set_voice_pitch(u32 voice, u16 pitch) {
    constexpr u32 kVoiceRegisters = 8, kPitch = 2;
    (*sound_chip)[voice * kVoiceRegisters + kPitch] = pitch;
}

static const TranslatedFunctions functions(kMain, {
    {0x80022FD8, translated<sdk_gpu_load_clut>},
    {0x80023048, translated<sdk_gpu_load_clut16>},
    {0x80023290, translated<sdk_spu_set_voice_pitch>},
    {0x80023C50, translated<sdk_set_video_mode>},
    {0x80023C64, translated<sdk_get_video_mode>},
    {0x80023C80, translated<sdk_gpu_set_def_draw_env>},
    {0x8002A5E0, translated<sdk_gpu_clut_id>},
});
