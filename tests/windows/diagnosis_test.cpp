#include "tests/windows/windows_test.h"

#include <atomic>
#include <stdexcept>
#include <thread>
#include <utility>

namespace {

// The watchdog asks the console for its progress once a second. It finds some at the first look, misses it three times
// and reports; the look after that must pass in silence. Then the game goes on, and no later test hears of it.
constexpr u64 kStalledLooks = 6;
std::atomic<u64> looks;

ConsoleProgress look() {
    const u64 count = ++looks;
    return count <= kStalledLooks ? ConsoleProgress{1, 1} : ConsoleProgress{count, count};
}
__attribute__((noinline)) void stall() {
    while (looks < kStalledLooks) Sleep(10);
}

TEST(Diagnosis, AStalledMainThreadIsReportedOnce) {
    platform_console_progress = look;
    platform_log_console_state = [] { log_printf("  cpu: ...\n"); };
    new_log();
    platform_install_watchdog();
    stall();
    const std::string log = new_log(), mark = "watchdog: no frame for 3 s, main thread stack:\n";
    EXPECT_TRUE(contains(log, mark));
    EXPECT_EQ(log.find(mark), log.rfind(mark));
    EXPECT_TRUE(contains(log, "stall()+0x")) << log;
    EXPECT_TRUE(contains(log, "  cpu: ...\n"));
}

int* volatile nowhere = nullptr;
__attribute__((noinline)) void write_nowhere() { *nowhere = 1; }
__attribute__((noinline)) void throw_to_nobody() { throw std::runtime_error("why"); }

// What the log of a program says that ends so.
std::string log_of_crash(void (*crash)(), u32 lowest_code = 0xC0000000) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    const std::string path = test_folder() + "crash-log";
    EXPECT_EXIT(
        {
            set_environment(L"VG_HIDDEN", "1");
            set_environment(L"VG_LOG", path);
            platform_install_watchdog();
            std::thread(crash).join();  // where the test's own handlers do not reach
        },
        [=](int code) { return u32(code) >= lowest_code; }, "");
    return text_of(path);
}

TEST(Diagnosis, ACrashSaysWhere) {
    const std::string log = log_of_crash(write_nowhere);
    EXPECT_TRUE(contains(log, "CRASH: exception C0000005 at ")) << log;
    EXPECT_TRUE(contains(log, "write_nowhere()+0x")) << log;
}

TEST(Diagnosis, ACrashOfTheReportEndsTheProcess) {
    const std::string log = log_of_crash(
        [] {
            platform_log_console_state = write_nowhere;
            write_nowhere();
        },
        1);
    EXPECT_EQ(log.find("CRASH: "), log.rfind("CRASH: ")) << log;
    EXPECT_TRUE(contains(log, "write_nowhere()+0x")) << log;
}

TEST(Diagnosis, TheWatchdogLetsACrashSpeak) {
    const std::string log = log_of_crash([] {
        platform_console_progress = look;
        platform_log_console_state = [] {
            static bool is_first = true;
            if (std::exchange(is_first, false)) stall();
        };
        write_nowhere();
    });
    EXPECT_TRUE(contains(log, "write_nowhere()+0x")) << log;
    EXPECT_FALSE(contains(log, "watchdog: ")) << log;
}

TEST(Diagnosis, AnUncaughtExceptionSaysWhatAndWhere) {
    const std::string log = log_of_crash(throw_to_nobody);
    EXPECT_TRUE(contains(log, "uncaught: why\nCRASH: exception E0000001 at ")) << log;
    EXPECT_TRUE(contains(log, "throw_to_nobody()+0x")) << log;
}

}  // namespace
