#include "tests/windows/windows_test.h"

#include <atomic>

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

TEST(Diagnosis, ACrashSaysWhere) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(
        {
            set_environment(L"VG_HIDDEN", "1");
            set_environment(L"VG_LOG", test_folder() + "crash-log");
            platform_install_watchdog();
            write_nowhere();
        },
        [](int code) { return u32(code) == 0xC0000005; }, "");
    const std::string log = text_of(test_folder() + "crash-log");
    EXPECT_TRUE(contains(log, "CRASH: exception C0000005 at ")) << log;
    EXPECT_TRUE(contains(log, "write_nowhere()+0x")) << log;
}

}  // namespace
