#include "sdk/drawing/gpu_library.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/callbacks.h"
#include "sdk/drawing/gpu_driver.h"
#include "sdk/drawing/gpu_queue.h"
#include "sdk/print.h"

namespace {

constexpr Text kBannerText{0x80019110}, kResetText{0x80019130}, kDebugText{0x80019144}, kCallbackText{0x80019184},
    kDisplayText{0x800191A0}, kSyncText{0x800191B4}, kClearListText{0x80019240}, kDrawText{0x80019258};
constexpr Text kBadRectText{0x800191C8}, kRectText{0x800191E8}, kSizesText{0x800191D4};
constexpr Text kClearName{0x800191EC}, kClear2Name{0x800191F8}, kLoadName{0x80019204}, kStoreName{0x80019210};

constexpr Packet end_packet{0x80032068};  // closes every ordering table; its words and what it links to are data
constexpr u32 kEndHeader = 0x04032054;

GpuLibState& state() { return gpu_library->state; }

bool lies_in_vram(const GpuRect& rect) {
    return rect.x >= 0 && rect.y >= 0 && rect.w > 0 && rect.h > 0 && rect.x + rect.w <= state().width &&
           rect.y + rect.h <= state().height;
}

void sdk_gpu_check_rect(CpuState& cpu, Text caller, Ptr<GpuRect> rect) {
    cpu_enter(cpu);
    const u32 level = state().debug_level, report = gpu_library->report;
    if (level == 0 || (level == 1 && lies_in_vram(*rect))) return;
    call_at(cpu, report, level == 1 ? kBadRectText : kRectText, caller);
    call_at(cpu, report, kSizesText, rect->x, rect->y, rect->w, rect->h);
}

s32 hand_over(CpuState& cpu, u32 operation, Ptr<GpuRect> rect, u32 parameter) {
    return call_at<s32>(cpu, gpu_library->driver->queue, operation, rect, sizeof(GpuRect), parameter);
}

u16 load_colours(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y, s16 count) {
    const StackLocal<GpuRect> rect(cpu);
    rect->set(s16(x), s16(y), count, 1);
    sdk_gpu_load_image(cpu, rect, colours);
    return sdk_gpu_clut_id(x, y);
}

constexpr u32 colour_word(u8 r, u8 g, u8 b) { return b << 16 | g << 8 | r; }

u32 reset_all(CpuState& cpu, u32 mode) {
    sdk_gpu_fill_bytes({FIELD(gpu_library, state).address}, 0, sizeof(GpuLibState));
    sdk_reset_callbacks(cpu);
    bios_gpu_command(cpu, gpu_library->driver.get().address & 0xFFFFFF);

    const u32 type = sdk_gpu_drv_reset(mode);
    state().type = u8(type);
    state().queue_enabled = 1;
    state().width = s16(gpu_library->vram_width[type]);
    state().height = s16(gpu_library->vram_height[type]);
    sdk_gpu_fill_bytes({last_draw_env.address}, 0xFF, sizeof(DrawEnv));
    sdk_gpu_fill_bytes({last_disp_env.address}, 0xFF, sizeof(DispEnv));
    return type;
}

}  // namespace

u32 sdk_gpu_reset(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    switch (mode & 7) {
        case 0:
        case 3:
            sdk_printf(cpu, kBannerText, gpu_library->driver, FIELD(gpu_library, state).address);
            return reset_all(cpu, mode);
        case 5: return reset_all(cpu, mode);
        default: gpu_report(cpu, kResetText, mode); return call_at<u32>(cpu, gpu_library->driver->reset, 1);
    }
}

u32 sdk_gpu_set_debug(CpuState& cpu, u8 level) {
    cpu_enter(cpu);
    const u32 old = state().debug_level;
    state().debug_level = level;
    if (level) call_at(cpu, gpu_library->report, kDebugText, level, state().type, state().reverse);
    return old;
}

u32 sdk_gpu_get_debug() { return state().debug_level; }

u32 sdk_gpu_draw_sync_callback(CpuState& cpu, u32 callback) {
    cpu_enter(cpu);
    gpu_report(cpu, kCallbackText, callback);
    const u32 old = state().draw_sync_callback;
    state().draw_sync_callback = callback;
    return old;
}

void sdk_gpu_set_disp_mask(CpuState& cpu, bool on) {
    cpu_enter(cpu);
    gpu_report(cpu, kDisplayText, on);
    if (!on) sdk_gpu_fill_bytes({last_disp_env.address}, 0xFF, sizeof(DispEnv));
    call_at(cpu, gpu_library->driver->control, on ? 0x03000000 : 0x03000001);
}

s32 sdk_gpu_draw_sync(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    gpu_report(cpu, kSyncText, mode);
    return call_at<s32>(cpu, gpu_library->driver->sync, mode);
}

u32 sdk_gpu_get_ode(CpuState& cpu) { return call_at<u32>(cpu, gpu_library->driver->status) >> 31; }

s32 sdk_gpu_clear_image(CpuState& cpu, Ptr<GpuRect> rect, u8 r, u8 g, u8 b) {
    cpu_enter(cpu);
    sdk_gpu_check_rect(cpu, kClearName, rect);
    return hand_over(cpu, gpu_library->driver->clear, rect, colour_word(r, g, b));
}
s32 sdk_gpu_clear_shown_image(CpuState& cpu, Ptr<GpuRect> rect, u8 r, u8 g, u8 b) {
    cpu_enter(cpu);
    sdk_gpu_check_rect(cpu, kClear2Name, rect);
    return hand_over(cpu, gpu_library->driver->clear, rect, colour_word(r, g, b) | kFillDisplayToo);
}
s32 sdk_gpu_load_image(CpuState& cpu, Ptr<GpuRect> to, Ptr<Ram<u32>> pixels) {
    cpu_enter(cpu);
    sdk_gpu_check_rect(cpu, kLoadName, to);
    return hand_over(cpu, gpu_library->driver->load, to, pixels.address);
}
s32 sdk_gpu_store_image(CpuState& cpu, Ptr<GpuRect> from, Ptr<Ram<u32>> pixels) {
    cpu_enter(cpu);
    sdk_gpu_check_rect(cpu, kStoreName, from);
    return hand_over(cpu, gpu_library->driver->store, from, pixels.address);
}

Packet sdk_gpu_clear_otag_r(CpuState& cpu, Packet table, u32 entries) {
    cpu_enter(cpu);
    gpu_report(cpu, kClearListText, table, entries);
    call_at(cpu, gpu_library->driver->clear_otag, table, entries);
    end_packet[0] = kEndHeader;
    table[0] = packet_link(end_packet);
    return table;
}

s32 sdk_gpu_draw_otag(CpuState& cpu, Packet first) {
    cpu_enter(cpu);
    gpu_report(cpu, kDrawText, first);
    const GpuDriverTable& driver = *gpu_library->driver;
    return call_at<s32>(cpu, driver.queue, driver.send_list, first, 0, 0);
}

u16 sdk_gpu_clut_id(u32 x, u32 y) { return u16(y << 6 | (x >> 4 & 0x3F)); }
u16 sdk_gpu_load_clut(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y) {
    cpu_enter(cpu);
    return load_colours(cpu, colours, x, y, 256);
}
u16 sdk_gpu_load_clut16(CpuState& cpu, Ptr<Ram<u32>> colours, u32 x, u32 y) {
    cpu_enter(cpu);
    return load_colours(cpu, colours, x, y, 16);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001B834, translated<sdk_gpu_reset>},
    {0x8001B9A8, translated<sdk_gpu_set_debug>},
    {0x8001BAA8, translated<sdk_gpu_get_debug>},
    {0x8001BAB8, translated<sdk_gpu_draw_sync_callback>},
    {0x8001BB18, translated<sdk_gpu_set_disp_mask>},
    {0x8001BBB0, translated<sdk_gpu_draw_sync>},
    {0x8001BC18, translated<sdk_gpu_check_rect>},
    {0x8001BD34, translated<sdk_gpu_clear_image>},
    {0x8001BDC4, translated<sdk_gpu_clear_shown_image>},
    {0x8001BE5C, translated<sdk_gpu_load_image>},
    {0x8001BEBC, translated<sdk_gpu_store_image>},
    {0x8001C09C, translated<sdk_gpu_clear_otag_r>},
    {0x8001C1A4, translated<sdk_gpu_draw_otag>},
    {0x8001C90C, translated<sdk_gpu_get_ode>},
    {0x80022FD8, translated<sdk_gpu_load_clut>},
    {0x80023048, translated<sdk_gpu_load_clut16>},
    {0x8002A5E0, translated<sdk_gpu_clut_id>},
});
