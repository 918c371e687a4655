#include "graphics/gpu.h"

u16 gpu_vram[kVramHeight][kVramWidth], gpu_vram_copy[kVramHeight][kVramWidth];
void gpu_init() {}
void gpu_reset() {}
u32 gpu_read_reg(u32) { return 0x1C000000; }
void gpu_write_reg(u32, u32) {}
void gpu_gp0_write(u32) {}
void gpu_gp0_block(const u32*, u32) {}
u32 gpu_read_data() { return 0; }
GpuDisplayMode gpu_display_mode() { return {0, 0, 320, 240, false, true, false}; }
u32 gpu_cycles_per_line() { return 2152; }
u32 gpu_lines_per_frame() { return 263; }
u64 gpu_flip_count() { return 0; }
void gpu_flip() {}
void gpu_upload_rect(s32, s32, s32, s32, const u16*) {}
