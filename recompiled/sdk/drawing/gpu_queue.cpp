#include "sdk/drawing/gpu_queue.h"

#include "sdk/callbacks.h"
#include "sdk/drawing/gpu_driver.h"
#include "sdk/print.h"
#include "sdk/vblank.h"

#include <algorithm>
#include <iterator>

namespace {

struct GpuQueue {
    Ram<u32> write, read;                          // the same: nothing waits
    Ram<u32> queue_mask, runner_mask, reset_mask;  // the interrupts to go back to
    Ram<s32> deadline;                             // in vertical blanks
    Ram<s32> checks;                               // since the time-out was started
};
constexpr Ptr<GpuQueue> queue{0x800320D0};

struct GpuQueueEntry {
    Ram<u32> operation, argument, parameter;
    Ram<u32> copy[21];  // of what the argument pointed to
};
static_assert(sizeof(GpuQueueEntry) == 96);
constexpr Ptr<GpuQueueEntry> entries{0x80012670};
constexpr u32 kEntries = 64;  // one of them stays empty

u32 waiting() { return (queue->write - queue->read) % kEntries; }
bool is_full() { return waiting() == kEntries - 1; }
bool is_idle() { return !gpu_dma_is_busy() && gpu_is_ready(); }

void run_next(CpuState& cpu) {
    if (waiting() == 1 && !gpu_library->state.draw_sync_callback) sdk_set_dma_callback(cpu, kDmaGpu, 0);
    if (!gpu_wait_until(cpu, gpu_is_ready)) return;
    const GpuQueueEntry& entry = entries[queue->read];
    queue->read = (queue->read + 1) % kEntries;  // before it runs: a time-out in there empties the queue
    call_at(cpu, entry.operation, entry.argument, entry.parameter);
}

u32 sdk_gpu_drv_run_queue(CpuState& cpu) {
    cpu_enter(cpu);
    if (gpu_dma_is_busy()) return 1;
    queue->runner_mask = sdk_swap_interrupt_mask(0);
    while (waiting() && !gpu_dma_is_busy()) run_next(cpu);
    sdk_swap_interrupt_mask(u16(queue->runner_mask));

    GpuLibState& state = gpu_library->state;
    if (!waiting() && !gpu_dma_is_busy() && state.drawing && state.draw_sync_callback) {
        state.drawing = 0;
        call_at(cpu, state.draw_sync_callback);
    }
    return waiting();
}

bool can_run_at_once() {
    const GpuLibState& state = gpu_library->state;
    return !state.queue_enabled || (!waiting() && !gpu_dma_is_busy() && !state.draw_sync_callback);
}

void add_entry(u32 operation, Ptr<Ram<u32>> argument, s32 bytes_to_copy, u32 parameter) {
    const Ptr<GpuQueueEntry> entry = entries + queue->write;
    const s32 words = std::min<s32>(bytes_to_copy / 4, std::size(entry->copy));
    for (s32 i = 0; i < words; ++i) entry->copy[i] = argument[u32(i)];
    entry->argument = bytes_to_copy ? FIELD(entry, copy).address : argument.address;
    entry->parameter = parameter;
    entry->operation = operation;
    queue->write = (queue->write + 1) % kEntries;
}

s32 ask_if_done(CpuState& cpu) {
    const u32 before = waiting();
    if (before) sdk_gpu_drv_run_queue(cpu);
    return before || is_idle() ? before : 1;
}

s32 sdk_gpu_drv_sync(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    if (mode) return ask_if_done(cpu);
    const bool done = gpu_wait_until(cpu, [&] {
        if (waiting()) sdk_gpu_drv_run_queue(cpu);
        return !waiting() && is_idle();
    });
    return done ? 0 : -1;
}

void stop_transfer() {
    *gpu_ports->transfer.control = 0x401;
    *gpu_ports->dma_enable |= dma_channel_on(kDmaGpu);
}

// What gpu_wait_until does, for who turns a loop of its own.
void sdk_gpu_drv_timeout_start() {
    queue->deadline = s32(*vertical_blanks) + 60 * kGpuPatience;
    queue->checks = 0;
}
s32 sdk_gpu_drv_timeout_check(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr s32 kMostChecks = 0xF0000;
    const s32 checks = queue->checks;
    queue->checks = checks + 1;
    if (s32(*vertical_blanks) <= queue->deadline && checks <= kMostChecks) return 0;
    gpu_give_up(cpu);
    return -1;
}

// operation(argument, parameter). Of what the argument points to, the first bytes can be copied, at most 84. Gives how
// many are waiting, 0 when this one ran at once.
s32 sdk_gpu_drv_queue(CpuState& cpu, u32 operation, Ptr<Ram<u32>> argument, s32 bytes_to_copy, u32 parameter) {
    cpu_enter(cpu);
    const bool has_room = gpu_wait_until(cpu, [&] {
        if (is_full()) sdk_gpu_drv_run_queue(cpu);
        return !is_full();
    });
    if (!has_room) return -1;

    queue->queue_mask = sdk_swap_interrupt_mask(0);
    gpu_library->state.drawing = 1;
    if (can_run_at_once()) {
        const bool ready = gpu_wait_until(cpu, gpu_is_ready);
        if (ready) call_at(cpu, operation, argument, parameter);
        sdk_swap_interrupt_mask(u16(queue->queue_mask));
        return ready ? 0 : -1;
    }
    sdk_set_dma_callback(cpu, kDmaGpu, address_of<sdk_gpu_drv_run_queue>());
    add_entry(operation, argument, bytes_to_copy, parameter);
    sdk_swap_interrupt_mask(u16(queue->queue_mask));
    sdk_gpu_drv_run_queue(cpu);
    return waiting();
}

s32 sdk_gpu_drv_queue_nocopy(CpuState& cpu, u32 operation, Ptr<Ram<u32>> argument, u32 parameter) {
    cpu_enter(cpu);
    return sdk_gpu_drv_queue(cpu, operation, argument, 0, parameter);
}

}  // namespace

u32 sdk_gpu_drv_reset(u32 mode) {
    queue->reset_mask = sdk_swap_interrupt_mask(0);
    queue->read = 0;
    queue->write = 0;
    switch (mode & 7) {
        case 0:
        case 5:
            stop_transfer();
            *gpu_ports->control = 0;
            sdk_gpu_fill_bytes({entries.address}, 0, kEntries * sizeof(GpuQueueEntry));
            break;
        case 1:
        case 3:
            stop_transfer();
            *gpu_ports->control = 0x02000000;  // its interrupt is acknowledged
            *gpu_ports->control = 0x01000000;  // the packet it has begun is dropped
            break;
    }
    sdk_swap_interrupt_mask(u16(queue->reset_mask));
    return mode & 7 ? 0 : sdk_gpu_drv_detect_type(mode);
}

void gpu_give_up(CpuState& cpu) {
    constexpr Text kTimeOutText{0x800192B8};
    const DmaPorts& transfer = gpu_ports->transfer;
    sdk_printf(cpu, kTimeOutText, waiting(), u32(*gpu_ports->control), u32(*transfer.control), u32(*transfer.address));
    sdk_gpu_drv_reset(1);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001D908, translated<sdk_gpu_drv_queue_nocopy>},
    {0x8001D92C, translated<sdk_gpu_drv_queue>},
    {0x8001DBDC, translated<sdk_gpu_drv_run_queue>},
    {0x8001DE3C, translated<sdk_gpu_drv_reset>},
    {0x8001DF78, translated<sdk_gpu_drv_sync>},
    {0x8001E0B4, translated<sdk_gpu_drv_timeout_start>},
    {0x8001E0E8, translated<sdk_gpu_drv_timeout_check>},
});
