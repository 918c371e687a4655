/*
 * Puts a callback on one range of RAM that logs writes there with the frame, two registers and the
 * host's callers.
 */
#include "console/write_watch.h"

#include "console/cpu.h"
#include "console/interrupts.h"
#include "console/ram.h"
#include "host/environment.h"
#include "host/log.h"
#include "host/platform.h"

#include <cstdio>

static constexpr int kMostReports = 20;
static int reports;

void watch_report(u32 address, u32 value, u32 size) {
    static const u64 from = u64(environment_number("VG_WATCH_FROM"));
    // Frames before the wanted one return first and so use up none of the reports.
    if (vblank_count < from || ++reports > kMostReports) return;
    log_printf("watch: write%u %08X = %08X (frame %llu, ra=%08X sp=%08X)\n", size * 8, address, value,
               static_cast<unsigned long long>(vblank_count), cpu_state.ra(), cpu_state.sp());
    platform_log_callers();
}

void watch_writes(const std::string& range) {
    u32 start = 0, length = 4;
    std::sscanf(range.c_str(), "%x:%x", &start, &length);
    // Leaves an offset: 80012340 becomes 012340, and the callback puts the 80000000 back for the
    // log.
    start &= 0xFFFFFF;
    reports = 0;
    memory.watch = {start, length, [](u32 at, u32 value, u32 size) { watch_report(0x80000000 | at, value, size); }};
    log_printf("watching writes to %06X..%06X\n", start, start + length);
}
