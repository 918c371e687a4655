// Beneath the GPU library: its state, and the driver that it reaches through a table. The game's modules call
// sdk/drawing/gpu_library.h.
#pragma once
#include "console/io.h"
#include "sdk/dma_callbacks.h"
#include "sdk/drawing/gpu_environments.h"

struct GpuDriverTable {  // addresses of functions
    Ram<u32> unused[2], queue, clear, control, unused2, send_list, store, load;
    Ram<u32> unused3[2], clear_otag, unused4, reset, status, sync;
};
static_assert(sizeof(GpuDriverTable) == 64);

struct GpuLibState {
    Ram<u8> type;           // of the GPU, 0 to 2
    Ram<u8> queue_enabled;  // else every operation runs at once
    Ram<u8> debug_level;
    Ram<u8> reverse;         // the display shows the picture mirrored
    Ram<s16> width, height;  // of VRAM
    Ram<u32> drawing;        // something was handed over since the callback last ran
    Ram<u32> draw_sync_callback;
    DrawEnv draw_env;  // as last put; all bytes 0xFF: unknown
    DispEnv disp_env;
};
static_assert(sizeof(GpuLibState) == 128);

struct GpuLibrary {
    Ram<Ptr<GpuDriverTable>> driver;
    Ram<u32> report;  // a printf
    GpuLibState state;
    Ram<u32> vram_width[3], vram_height[3];  // by the GPU's type
};
inline constexpr Ptr<GpuLibrary> gpu_library{0x80031FA0};

inline constexpr Ptr<DrawEnv> last_draw_env = FIELD(gpu_library, state.draw_env);
inline constexpr Ptr<DispEnv> last_disp_env = FIELD(gpu_library, state.disp_env);

template <class... Args>
void gpu_report(CpuState& cpu, Text format, const Args&... args) {
    if (gpu_library->state.debug_level >= 2) call_at(cpu, gpu_library->report, format, args...);
}

constexpr u32 kFillDisplayToo = 1u << 31;  // in a fill's colour word

// Up to `most`, and at least 0.
constexpr s32 gpu_limit(s32 size, s32 most) { return size < 0 ? 0 : size < most ? size : most; }

// --- The hardware --------------------------------------------------------------------------------

struct DmaPorts {
    Ram<IoPtr<u32>> address, size, control;
};
struct GpuPorts {
    Ram<IoPtr<u32>> data;     // written: command words and pixels; read: pixels and answers
    Ram<IoPtr<u32>> control;  // written: display commands; read: the status
    DmaPorts transfer, clear_table;
    Ram<IoPtr<u32>> dma_enable;
};
static_assert(sizeof(GpuPorts) == 36);
inline constexpr Ptr<GpuPorts> gpu_ports{0x800320AC};

inline bool gpu_is_ready() { return *gpu_ports->control >> 26 & 1; }
inline bool gpu_dma_is_busy() { return *gpu_ports->transfer.control & kDmaRunning; }

u32 sdk_gpu_drv_detect_type(u32 mode);
s32 sdk_gpu_fill_bytes(Ptr<Ram<u8>> to, u8 value, u32 count);
