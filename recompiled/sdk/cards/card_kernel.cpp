/*
 * Turns the kernel's memory card events into flags that can be polled or waited for, and keeps a
 * small stack of tasks that advance one step at a call. sdk_card_open_events opens an event for
 * each pair of class and report; its handler, on_report, sets a flag in the shared CardState, and
 * reports() gathers the flags of a class into a mask. A caller clears old reports, sends a request
 * and then reads the answer by a poll or a wait. The tasks live in the same CardState: top_task
 * says which step runs next, and a step that answers true is taken off.
 */
#include "sdk/cards/card_kernel.h"

#include "console/kernel/kernel_calls.h"
#include "sdk/device_wait.h"
#include "sdk/kernel.h"
#include "sdk/kernel_patches.h"
#include "sdk/print.h"
#include "sdk/vblank.h"

namespace {

enum EventClass : u32 { kStatus, kSectors, kClasses };
constexpr u32 kEventClass[kClasses] = {0xF4000001, 0xF0000011};
constexpr u32 kReports = 4;  // done, error, time-out, new card
// The place in this list becomes the bit in the mask of reports(). wait() shifts that mask right
// by one, so the places give 0, 1, 2 and 4, the values of CardReport: the order must not change.
constexpr u32 kSpec[kReports] = {0x0004, 0x8000, 0x0100, 0x2000};
constexpr u32 kCallsHandler = 0x1000;

constexpr s32 kMostTasks = 4;

// Lies at a fixed address, so its layout must hold: 64 bytes of tasks, 16 of steps, 32 of events
// and 32 of flags make 144.
struct CardState {
    CardTask tasks[kMostTasks];
    Ram<u32> steps[kMostTasks];
    Ram<u32> events[kClasses][kReports];
    Ram<u32> reported[kClasses][kReports];
};
static_assert(sizeof(CardState) == 144);
constexpr Ptr<CardState> state{0x80013FC4};
constexpr Ptr<Ram<s32>> top_task{0x800342B8};  // -1: there is none
constexpr Ptr<Ram<u32>> start_flag{0x80038EF8};

constexpr Text kTooManyTasksText{0x80019C08};

// --- Start ---------------------------------------------------------------------------------------

u32 sdk_card_get_start_flag() { return *start_flag; }

// sdk_vsync stands before the critical section because a vertical blank makes itself known by an
// interrupt. The kernel is patched with interrupts off, so that no handler runs half-changed code.
u32 sdk_card_prepare(CpuState& cpu, u32 flag) {
    cpu_enter(cpu);
    bios_set_pad_acknowledge(cpu, false);
    sdk_vsync(cpu, 0);
    const CriticalSection interrupts_off(cpu);
    bios_card_calls_off(cpu, sdk_card_get_start_flag() ? flag : 0);
    sdk_card_copy_kernel_fragment();
    sdk_card_patch_exception_handler(cpu);
    sdk_card_patch_pad_acknowledge(cpu);
    sdk_card_clear_kernel_word(cpu);
    return 1;
}

u32 sdk_card_start(CpuState& cpu) {
    cpu_enter(cpu);
    const CriticalSection interrupts_off(cpu);
    bios_card_calls_on(cpu);
    bios_set_pad_acknowledge(cpu, false);
    return 0;
}

// --- Reports -------------------------------------------------------------------------------------

template <EventClass Class, u32 Report>
u32 on_report() {
    // There is an instance for each class and report, since the handler is given nothing that
    // tells which event called it.
    state->reported[Class][Report] = 1;
    return 0;
}

template <EventClass Class, u32 Report>
void open_event(CpuState& cpu) {
    state->events[Class][Report] =
        bios_open_event(cpu, kEventClass[Class], kSpec[Report], kCallsHandler, address_of<on_report<Class, Report>>());
}
template <EventClass Class>
void open_events(CpuState& cpu) {
    open_event<Class, 0>(cpu);
    open_event<Class, 1>(cpu);
    open_event<Class, 2>(cpu);
    open_event<Class, 3>(cpu);
}

u32 reports(EventClass its_class) {
    u32 mask = 0;
    for (u32 i = 0; i < kReports; ++i) mask |= (state->reported[its_class][i] ? 1 : 0) << i;
    return mask;
}

void clear_reports(EventClass its_class) {
    for (Ram<u32>& reported : state->reported[its_class]) reported = 0;
}

void test_events(CpuState& cpu, EventClass its_class) {
    for (const u32 event : state->events[its_class]) bios_test_event(cpu, event);
}

// Answers kCardTimeOut when no flag is set within the limit. Otherwise done falls out of the mask
// and the rest add up: done alone is 1 >> 1 = 0, error with new card is 10 >> 1 = 5. Flags of the
// other class stay set until they are waited for or cleared.
s32 wait(CpuState& cpu, EventClass its_class) {
    const auto has_reported = [&] { return reports(its_class) != 0; };
    if (!device_answers(cpu, has_reported, 1)) return kCardTimeOut;
    const u32 mask = reports(its_class);
    test_events(cpu, its_class == kStatus ? kSectors : kStatus);
    clear_reports(its_class);
    return s32(mask >> 1);
}

}  // namespace

void sdk_card_init(CpuState& cpu, u32 flag) {
    cpu_enter(cpu);
    sdk_card_prepare(cpu, flag);
    sdk_card_start(cpu);
    sdk_card_kernel_init(cpu);
}
void sdk_card_kernel_init(CpuState& cpu) { bios_card_library_start(cpu); }

void sdk_card_probe(CpuState& cpu, u32 card) { bios_card_information(cpu, card); }
void sdk_card_refresh(CpuState& cpu, u32 card) { bios_card_load_directory(cpu, card); }

// A write, to a sector that holds nothing, tells the card that it has been noticed.
void sdk_card_acknowledge(CpuState& cpu, u32 card) {
    cpu_enter(cpu);
    constexpr u32 kUnusedSector = 63;
    // Has to come first: it lets the next write through to a card that the kernel still holds to
    // be new. The write's own outcome arrives later, as a sector report.
    bios_acknowledge_new_card(cpu);
    bios_write_card(cpu, card, kUnusedSector, 0);
}

u32 sdk_card_open_events(CpuState& cpu) {
    cpu_enter(cpu);
    // Held to the end, so that no report comes in while some events are open and others not yet
    // enabled.
    const CriticalSection interrupts_off(cpu);
    open_events<kStatus>(cpu);
    open_events<kSectors>(cpu);
    for (const auto& events : state->events)
        for (const u32 event : events) bios_enable_event(cpu, event);
    sdk_card_clear_events(cpu);
    return 1;
}

void sdk_card_close_events(CpuState& cpu) {
    cpu_enter(cpu);
    const CriticalSection interrupts_off(cpu);
    for (const auto& events : state->events)
        for (const u32 event : events) bios_close_event(cpu, event);
}

void sdk_card_clear_events(CpuState& cpu) {
    cpu_enter(cpu);
    for (const EventClass its_class : {kStatus, kSectors}) test_events(cpu, its_class);
    for (const EventClass its_class : {kStatus, kSectors}) clear_reports(its_class);
}

s32 sdk_card_wait_status_event(CpuState& cpu) { return wait(cpu, kStatus); }
s32 sdk_card_wait_sector_event(CpuState& cpu) { return wait(cpu, kSectors); }
// A poll gives the raw mask, where done is 1, and leaves the flags set; a wait gives a CardReport,
// where done is 0, and clears them.
u32 sdk_card_poll_status_events() { return reports(kStatus); }
u32 sdk_card_poll_sector_events() { return reports(kSectors); }

void sdk_card_tasks_reset() { *top_task = -1; }
bool sdk_card_tasks_idle() { return *top_task < 0; }

// The new task runs before those below it. With four on the stack top_task is 3, the next index
// would be 4, and the push is refused with a message and no change. State 0 makes the step start
// from its beginning.
void sdk_card_task_push(CpuState& cpu, u32 step) {
    cpu_enter(cpu);
    const s32 task = *top_task + 1;
    if (task >= kMostTasks) return sdk_printf(cpu, kTooManyTasksText);
    *top_task = task;
    state->steps[task] = step;
    state->tasks[task].state = 0;
    for (Ram<u32>& word : state->tasks[task].unused) word = 0;
}

void sdk_card_task_run(CpuState& cpu) {
    cpu_enter(cpu);
    const s32 task = *top_task;
    if (task < 0 || task >= kMostTasks) return;
    const Ptr<CardTask> context = Ptr<CardTask>{state.address} + u32(task);
    // The stack is lowered after the call, from whatever is on top by then. A step that has pushed
    // a task must therefore answer false, or the new task would be dropped in its place.
    if (call_at<bool>(cpu, state->steps[task], context)) *top_task -= 1;
}

static const TranslatedFunctions functions(kMain, {
    {0x800255F0, translated<sdk_card_init>},
    {0x80025AF0, translated<sdk_card_kernel_init>},
    {0x80028F00, translated<sdk_card_tasks_reset>},
    {0x80028F10, translated<sdk_card_task_push>},
    {0x80028F8C, translated<sdk_card_task_run>},
    {0x80028FF8, translated<sdk_card_tasks_idle>},
    {0x80029010, translated<on_report<kStatus, 0>>},   // sdk_card_on_status_done
    {0x80029024, translated<on_report<kStatus, 1>>},   // sdk_card_on_status_error
    {0x80029038, translated<on_report<kStatus, 2>>},   // sdk_card_on_status_timeout
    {0x8002904C, translated<on_report<kStatus, 3>>},   // sdk_card_on_status_new
    {0x80029060, translated<on_report<kSectors, 0>>},  // sdk_card_on_sector_done
    {0x80029074, translated<on_report<kSectors, 1>>},  // sdk_card_on_sector_error
    {0x80029088, translated<on_report<kSectors, 2>>},  // sdk_card_on_sector_timeout
    {0x8002909C, translated<on_report<kSectors, 3>>},  // sdk_card_on_sector_new
    {0x800290E0, translated<sdk_card_open_events>},
    {0x800292DC, translated<sdk_card_close_events>},
    {0x80029390, translated<sdk_card_clear_events>},
    {0x80029498, translated<sdk_card_wait_status_event>},
    {0x80029570, translated<sdk_card_wait_sector_event>},
    {0x80029648, translated<sdk_card_poll_status_events>},
    {0x80029684, translated<sdk_card_poll_sector_events>},
    {0x800296C0, translated<sdk_card_probe>},
    {0x800296D0, translated<sdk_card_acknowledge>},
    {0x80029710, translated<sdk_card_refresh>},
    {0x8002E790, translated<sdk_card_prepare>},
    {0x8002E820, translated<sdk_card_start>},
    {0x8003018C, translated<sdk_card_get_start_flag>},
});
