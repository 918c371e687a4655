/*
 * Connects the console to the host's diagnostics: hands the platform a way to read its progress
 * and to log its CPU state, and watches a range of RAM for writes if VG_WATCH names one. The
 * callbacks are set before the watchdog is installed, so it finds them in place.
 */
#include "diagnosis.h"

#include "console/cpu.h"
#include "console/interrupts.h"
#include "console/kernel.h"
#include "console/ram.h"
#include "host/environment.h"
#include "host/log.h"
#include "host/platform.h"

#include <cstdio>

using Number = unsigned long long;

static void log_console_state() {
    CpuState& cpu = cpu_state;
    log_printf("  cpu: ra=%08X sp=%08X v0=%08X a0=%08X a1=%08X sr=%08X istat=%03X imask=%03X frame=%llu\n", cpu.ra(), cpu.sp(),
               cpu.v0(), cpu.a(0), cpu.a(1), cpu.status(), irq_status, irq_mask, Number(vblank_count));
}

static int reports;

static void report_write(u32 offset, u32 value, u32 size) {
    static const u64 from = u64(environment_number("VG_WATCH_FROM"));
    // The frame is compared before the count goes up, so early writes do not eat into the twenty
    // reports.
    if (vblank_count < from || ++reports > 20) return;
    log_printf("watch: write%u %08X = %08X (frame %llu, ra=%08X sp=%08X)\n", size * 8, 0x80000000 | offset, value,
               Number(vblank_count), cpu_state.ra(), cpu_state.sp());
    platform_log_callers();
}

void diagnosis_watch(const std::string& range) {
    u32 start = 0, length = 4;
    // What the text lacks keeps its default: "1000" alone means four bytes from 001000 on.
    std::sscanf(range.c_str(), "%x:%x", &start, &length);
    start &= 0xFFFFFF;
    reports = 0;
    memory.watch = {start, length, report_write};
    log_printf("watching writes to %06X..%06X\n", start, start + length);
}

void diagnosis_install() {
    if (const auto range = environment("VG_WATCH")) diagnosis_watch(*range);
    platform_console_progress = [] { return ConsoleProgress{vblank_count, kernel_exception_count}; };
    platform_log_console_state = log_console_state;
    platform_install_watchdog();
}
