// Events: the game opens one for a thing that may happen, and tests it, waits for it or has a handler called.
#include "console/kernel/kernel_parts.h"
#include "console/scheduler.h"

#include <algorithm>
#include <deque>

namespace {

struct KernelEvent {
    enum Status : u32 { free = 0, disabled = 0x1000, waiting = 0x2000, delivered = 0x4000 };
    static constexpr u32 kCallsHandler = 0x1000;  // mode

    u32 event_class, spec, mode, handler;
    Status status;

    bool is(u32 its_class, u32 its_spec) const { return event_class == its_class && spec == its_spec; }
};

constexpr u32 kEvents = 32;
constexpr u32 kHandle = 0xF1000000, kNoHandle = 0xFFFFFFFF;
constexpr u64 kQueueDelay = 20000;  // CPU cycles

KernelEvent events[kEvents];

struct QueuedEvent {
    u32 event_class, spec;
};
std::deque<QueuedEvent> queue;

KernelEvent& event_of(u32 handle) { return events[handle % kEvents]; }

// Events that a handler queues meanwhile have their own moment.
void kernel_deferred_events(u32) {
    for (std::size_t due = queue.size(); due && !queue.empty(); --due) {
        const QueuedEvent event = queue.front();
        queue.pop_front();
        kernel_deliver_event(cpu_state, event.event_class, event.spec);
    }
}

u32 open(u32 event_class, u32 spec, u32 mode, u32 handler) {
    KernelEvent* const event = std::ranges::find(events, KernelEvent::free, &KernelEvent::status);
    if (event == std::end(events)) return kNoHandle;
    *event = {event_class, spec, mode, handler, KernelEvent::disabled};
    return kHandle | u32(event - events);
}

u32 close(u32 handle) {
    event_of(handle).status = KernelEvent::free;
    return 1;
}

bool test(u32 handle) {
    KernelEvent& event = event_of(handle);
    if (event.status != KernelEvent::delivered) return false;
    event.status = KernelEvent::waiting;
    return true;
}

bool wait(CpuState& cpu, u32 handle) {
    constexpr int kPatience = 100000;
    for (int i = 0; i < kPatience && event_of(handle).status == KernelEvent::waiting; ++i) {
        cpu_instructions = std::max(cpu_instructions, cpu_next_event);
        cpu_poll(cpu);
    }
    return test(handle);
}

u32 switch_to(u32 handle, KernelEvent::Status status) {
    KernelEvent& event = event_of(handle);
    if (event.status != KernelEvent::free) event.status = status;
    return 1;
}
u32 enable(u32 handle) { return switch_to(handle, KernelEvent::waiting); }
u32 disable(u32 handle) { return switch_to(handle, KernelEvent::disabled); }

void undeliver(u32 event_class, u32 spec) {
    for (KernelEvent& event : events)
        if (event.is(event_class, spec) && event.status == KernelEvent::delivered) event.status = KernelEvent::waiting;
}

const KernelFunctions calls({
    {0xB07, translated<kernel_deliver_event>},
    {0xB08, translated<open>},
    {0xB09, translated<close>},
    {0xB0A, translated<wait>},
    {0xB0B, translated<test>},
    {0xB0C, translated<enable>},
    {0xB0D, translated<disable>},
    {0xB20, translated<undeliver>},
});

}  // namespace

void kernel_deliver_event(CpuState& cpu, u32 event_class, u32 spec) {
    for (KernelEvent& event : events) {
        if (!event.is(event_class, spec) || event.status != KernelEvent::waiting) continue;
        if (event.mode != KernelEvent::kCallsHandler) event.status = KernelEvent::delivered;
        else if (event.handler) {
            const CpuState caller = cpu;
            const bool goes_on = kernel_run_handler(cpu, event.handler);
            const u32 unwinds_to = cpu.pending_return;
            cpu = caller;
            cpu.pending_return = unwinds_to;
            if (!goes_on) return;
        }
    }
}

void kernel_queue_event(u32 event_class, u32 spec) {
    queue.push_back({event_class, spec});
    if (!sched_is_armed(kKernelEvent)) sched_arm(kKernelEvent, kQueueDelay, kernel_deferred_events);
}

void kernel_events_reset() {
    std::ranges::fill(events, KernelEvent{});
    queue.clear();
}
