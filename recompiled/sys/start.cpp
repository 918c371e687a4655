// What the game's start and end call here, through the table of module routines.
#include "sdk/callbacks.h"
#include "sdk/drawing/geometry.h"
#include "sys/files.h"
#include "sys/pads.h"
#include "sys/sound/sound_manager.h"
#include "sys/textures.h"
#include "sys/video.h"

namespace {

constexpr Text kDataFileName{0x80038F90};

void sys_init(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_reset_callbacks(cpu);
    sys_heap_init();
    sys_gpu_init(cpu);
    sdk_gte_init(cpu);
    sys_input_init(cpu);
    sys_file_init(cpu, kDataFileName);
    sys_tex_reset(cpu);
}

void sys_shutdown(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_reset_callbacks(cpu);
    sys_input_stop(cpu);
    sys_snd_shutdown();
}

}  // namespace

static const TranslatedFunctions functions(kSys, {
    {0x8003B830, translated<sys_init>},
    {0x8003B884, translated<sys_shutdown>},
});
