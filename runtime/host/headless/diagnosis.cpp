// The sanitizers and the debugger look after a headless run. There is no Discord either.
#include "host/log.h"
#include "host/platform.h"

#include <cstdlib>
#include <execinfo.h>

void platform_install_watchdog() {}
void platform_watchdog_beat() {}

void platform_log_callers() {
    void* addresses[40];
    const int count = backtrace(addresses, 40);
    char** names = backtrace_symbols(addresses, count);
    for (int i = 2; names && i < count; ++i) log_printf("    %s\n", names[i]);
    std::free(names);
}
void platform_log_stack() {
    platform_log_callers();
    if (platform_log_console_state) platform_log_console_state();
}

void discord_start() {}
void discord_frame() {}
