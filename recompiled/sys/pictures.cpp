#include "sys/pictures.h"

#include "sdk/drawing/tim.h"
#include "sdk/random.h"
#include "sdk/vblank.h"
#include "sys/files.h"
#include "sys/loading.h"
#include "sys/match_settings.h"
#include "sys/pads.h"
#include "sys/video.h"

namespace {

constexpr s16 kFixedPicture = 314, kLoadingFrame = 316, kLoadingPictures = 318;
constexpr s16 kLastLevelPicture = 313, kLevelPictures = 334;
constexpr Ptr<Ram<s16>> level_pictures{0x80042E50};  // their files, by level, outside the missions

void upload_picture(CpuState& cpu, u32 file) {
    const StackLocal<TimImageInfo> picture(cpu);
    sdk_tim_open(file);
    if (sdk_tim_read(cpu, picture)) sdk_gpu_load_image(cpu, picture->pixel_rect, picture->pixels);
}

// What was uploaded last comes on the screen at once.
void show_uploaded(CpuState& cpu) {
    wait_for_blank(cpu);
    sys_frame_end(cpu, kShowFrame);
    sys_heap_release(kHeapTop);
}

PictureEnd sys_show_fixed_picture(CpuState& cpu) { return sys_show_picture(cpu, kFixedPicture, 150, true); }

}  // namespace

void sys_show_level_picture(CpuState& cpu) {
    cpu_enter(cpu);
    const s16 level = s16(match_settings->level);
    s16 file = level_pictures[u32(level)];
    if (match_settings->is_mission) {
        if (level > 32) return;
        file = level == 32 ? kLastLevelPicture : s16(kLevelPictures + level);
    }
    sys_show_picture(cpu, file, 2, false);
}

PictureEnd sys_show_picture(CpuState& cpu, s16 file, s32 blanks, bool stays) {
    cpu_enter(cpu);
    wait_for_blank(cpu);
    sys_heap_mark(kHeapTop);
    const u32 picture = sys_file_load_start(cpu, file, kHeapTop);
    sys_clear_screen(cpu, false);
    sys_display_setup(cpu, kWidth640 | kInterlaced);
    sys_file_load_wait(cpu);
    upload_picture(cpu, picture);
    show_uploaded(cpu);

    constexpr u16 kLeaving = kPadTriangle | kPadCross;
    for (;; blanks -= 2) {
        sdk_vsync(cpu, 0);
        sdk_vsync(cpu, 0);
        sys_input_read(cpu);
        if (!stays && (game_pads->held & kLeaving) == kLeaving) return kPictureLeft;
        if (!stays && game_pads->pressed & kPadCross) return kPictureSkipped;
        if (blanks <= 2) return kPictureTimeOver;
    }
}

void sys_show_loading_screen(CpuState& cpu) {
    cpu_enter(cpu);
    sys_heap_mark(kHeapTop);
    const u32 frame = sys_file_load_start(cpu, kLoadingFrame, kHeapTop);
    sys_file_load_wait(cpu);
    upload_picture(cpu, frame);
    const u32 picture = sys_file_load_start(cpu, s16(kLoadingPictures + (sdk_rand() & 15)), kHeapTop);
    sys_file_load_wait(cpu);
    sdk_gpu_draw_sync(cpu, 0);
    upload_picture(cpu, picture);
    show_uploaded(cpu);
}

void show_loading(CpuState& cpu) {
    sys_display_setup(cpu, kWidth640 | kInterlaced);
    wait_for_blank(cpu);
    sys_clear_screen(cpu, true);
    wait_for_blank(cpu);
    sys_show_loading_screen(cpu);
    sys_loading_bar_setup();
    *loading_bar_moves = 1;
}

static const TranslatedFunctions functions(kSys, {
    {0x80039978, translated<sys_show_picture>},
    {0x80039AC0, translated<sys_show_loading_screen>},
    {0x80039F50, translated<sys_show_fixed_picture>},
    {0x80039F80, translated<sys_show_level_picture>},
});
