// What is left to say when the program crashes or hangs: where it is, on the host and in the console.
#include "host/log.h"
#include "host/platform.h"
#include "host/threads.h"
#include "host/windows/symbols.h"

#include <windows.h>
#include <dbghelp.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <exception>
#include <mutex>
#include <span>

namespace {

constexpr std::size_t kFrames = 40;

// The main thread stands still while a crash is reported. Nobody may report that: the library would mix up the two.
std::atomic<DWORD> crashed_thread = 0;
bool another_crashed() { return crashed_thread && crashed_thread != GetCurrentThreadId(); }

// --- Walking a stack ---------------------------------------------------------------------------

// A thread as it was at one moment. It is copied while the thread is held, and read when the thread runs again:
// whatever lock it held then, nobody waits for it here.
struct ThreadCopy {
    CONTEXT context;
    u64 stack_start, stack_size;
    u8 stack[512 << 10];
};
ThreadCopy main_copy;
const ThreadCopy* walked_copy;  // null: the stack itself is read

BOOL CALLBACK read_memory(HANDLE process, DWORD64 address, PVOID out, DWORD size, LPDWORD got) {
    *got = size;
    if (walked_copy && address - walked_copy->stack_start < walked_copy->stack_size) {
        if (address + size > walked_copy->stack_start + walked_copy->stack_size) return FALSE;
        std::memcpy(out, walked_copy->stack + (address - walked_copy->stack_start), size);
        return TRUE;
    }
    SIZE_T read = 0;
    const BOOL ok = ReadProcessMemory(process, reinterpret_cast<const void*>(address), out, size, &read);
    *got = DWORD(read);
    return ok;
}

bool has_symbol_handler() {
    static const bool ready = [] {
        SymSetOptions(SYMOPT_UNDNAME | SYMOPT_DEFERRED_LOADS);
        return SymInitialize(GetCurrentProcess(), nullptr, TRUE);
    }();
    return ready;
}

void log_address(u64 address) {
    if (const std::string own = symbol_at(reinterpret_cast<const void*>(address)); !own.empty())
        return log_printf("  %s\n", own.c_str());
    union {
        SYMBOL_INFO info;
        char room[sizeof(SYMBOL_INFO) + 256];
    } symbol{};
    symbol.info.SizeOfStruct = sizeof(SYMBOL_INFO);
    symbol.info.MaxNameLen = 256;
    DWORD64 offset = 0;
    if (SymFromAddr(GetCurrentProcess(), address, &offset, &symbol.info))
        log_printf("  %s+0x%llX\n", symbol.info.Name, offset);
    else log_printf("  %016llX\n", address);
}

void log_stack(CONTEXT context, HANDLE thread, const ThreadCopy* copy) {
    static std::timed_mutex walking;  // the library serves one thread at a time; a crash does not wait for ever
    const std::unique_lock lock(walking, std::chrono::seconds(2));
    if (another_crashed()) return;
    const bool ready = has_symbol_handler();
    walked_copy = copy;
    STACKFRAME64 frame{};
    frame.AddrPC = {context.Rip, 0, AddrModeFlat};
    frame.AddrFrame = {context.Rbp, 0, AddrModeFlat};
    frame.AddrStack = {context.Rsp, 0, AddrModeFlat};
    for (std::size_t i = 0; ready && i < kFrames; ++i) {
        if (!StackWalk64(IMAGE_FILE_MACHINE_AMD64, GetCurrentProcess(), thread, &frame, &context, read_memory,
                         SymFunctionTableAccess64, SymGetModuleBase64, nullptr) ||
            !frame.AddrPC.Offset)
            break;
        if (another_crashed()) return;
        log_address(frame.AddrPC.Offset);
    }
    if (platform_log_console_state) platform_log_console_state();
}

// --- The watchdog --------------------------------------------------------------------------------

std::atomic<u32> heartbeat;
HANDLE main_thread;
ULONG_PTR main_stack_start, main_stack_end;

bool copy_main_thread() {
    if (SuspendThread(main_thread) == DWORD(-1)) return false;
    main_copy.context.ContextFlags = CONTEXT_FULL;
    const bool copied = GetThreadContext(main_thread, &main_copy.context);
    if (copied) {
        const u64 stack = main_copy.stack_start = main_copy.context.Rsp;
        const bool is_own_stack = stack >= main_stack_start && stack < main_stack_end;  // not that of the messages
        main_copy.stack_size = is_own_stack ? std::min<u64>(main_stack_end - stack, sizeof main_copy.stack) : 0;
        std::memcpy(main_copy.stack, reinterpret_cast<const void*>(main_copy.stack_start), main_copy.stack_size);
    }
    ResumeThread(main_thread);
    return copied;
}

void watch_main_thread() {
    has_symbol_handler();  // now: a crash may leave no memory to read symbols into
    symbol_at(nullptr);
    u32 last_beat = 0;
    ConsoleProgress last{};
    int stalled = 0;
    for (;;) {
        Sleep(1000);
        const u32 beat = heartbeat;
        const ConsoleProgress now = platform_console_progress ? platform_console_progress() : ConsoleProgress{};
        const bool progress = beat != last_beat || (now.frames != last.frames && now.exceptions != last.exceptions);
        last_beat = beat;
        last = now;
        stalled = progress ? 0 : stalled + 1;
        if (stalled != 3 || another_crashed() || !copy_main_thread()) continue;
        log_printf("watchdog: no frame for 3 s, main thread stack:\n");
        log_stack(main_copy.context, main_thread, &main_copy);
    }
}

// --- Crashes ---------------------------------------------------------------------------------------

// A crash of the report ends the process at once; one on another thread meanwhile waits for the end.
void allow_one_report() {
    DWORD before = 0;
    if (crashed_thread.compare_exchange_strong(before, GetCurrentThreadId())) return;
    if (before == GetCurrentThreadId()) platform_exit_process(1);
    Sleep(INFINITE);
}

LONG WINAPI platform_crash_filter(EXCEPTION_POINTERS* exception) {
    allow_one_report();
    if (platform_before_exit) platform_before_exit();
    log_printf("CRASH: exception %08lX at %p\n", exception->ExceptionRecord->ExceptionCode,
               exception->ExceptionRecord->ExceptionAddress);
    log_stack(*exception->ContextRecord, GetCurrentThread(), nullptr);
    if (!platform_is_hidden_run())
        platform_message_box("Vorn Gommels crashed. Details were written to vorngommels.log.");
    return EXCEPTION_EXECUTE_HANDLER;
}

// An exception that nobody catches ends here, while the stack of its throw still stands.
void crash_for_exception() {
    try {
        if (std::current_exception()) throw;
    } catch (const std::exception& exception) {
        log_printf("uncaught: %s\n", exception.what());
    } catch (...) {
    }
    constexpr DWORD kUncaught = 0xE0000001;
    RaiseException(kUncaught, EXCEPTION_NONCONTINUABLE, 0, nullptr);
}

}  // namespace

void platform_install_watchdog() {
    const HANDLE process = GetCurrentProcess();
    DuplicateHandle(process, GetCurrentThread(), process, &main_thread, 0, FALSE, DUPLICATE_SAME_ACCESS);
    GetCurrentThreadStackLimits(&main_stack_start, &main_stack_end);
    ULONG for_report = 128 << 10;  // when the stack is full
    SetThreadStackGuarantee(&for_report);
    thread_start(watch_main_thread);
    SetUnhandledExceptionFilter(platform_crash_filter);
    std::set_terminate(crash_for_exception);
}

void platform_watchdog_beat() { ++heartbeat; }

void platform_log_stack() {
    CONTEXT context;
    RtlCaptureContext(&context);
    log_stack(context, GetCurrentThread(), nullptr);
}

void platform_log_callers() {
    void* addresses[24];
    const u32 count = CaptureStackBackTrace(1, 24, addresses, nullptr);
    for (void* address : std::span(addresses, count))
        if (const std::string name = symbol_at(address); !name.empty()) log_printf("    %s\n", name.c_str());
}
