#include "tests/windows/windows_test.h"

namespace {

__attribute__((noinline)) void wait_for_ever() {
    Sleep(5200);
    asm volatile("");  // no tail call: the function stays on the stack
}

TEST(Diagnosis, AStalledMainThreadIsReportedOnce) {
    platform_console_progress = [] { return ConsoleProgress{1, 1}; };
    platform_log_console_state = [] { log_printf("  cpu: ...\n"); };
    platform_install_watchdog();
    new_log();
    wait_for_ever();
    std::string log = new_log();
    const std::string mark = "watchdog: no frame for 3 s, main thread stack:\n";
    for (int i = 0; i < 100 && !contains(log, "  cpu: ...\n"); ++i) Sleep(100), log += new_log();
    EXPECT_TRUE(contains(log, mark));
    EXPECT_TRUE(contains(log, "wait_for_ever()+0x")) << log;
    EXPECT_TRUE(contains(log, "  cpu: ...\n"));
    EXPECT_EQ(log.find(mark), log.rfind(mark));
    platform_console_progress = nullptr;
}

int* volatile nowhere = nullptr;
__attribute__((noinline)) void write_nowhere() { *nowhere = 1; }

TEST(Diagnosis, ACrashSaysWhere) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    new_log();
    EXPECT_EXIT(
        {
            set_environment(L"VG_HIDDEN", "1");
            set_environment(L"VG_LOG", utf8_from_path(std::filesystem::temp_directory_path()) + "crash-log");
            platform_install_watchdog();
            write_nowhere();
        },
        [](int code) { return u32(code) == 0xC0000005; }, "");
    std::vector<u8> bytes;
    const std::string path = utf8_from_path(std::filesystem::temp_directory_path()) + "crash-log";
    files_read(path, bytes);
    files_remove(path);
    const std::string log(bytes.begin(), bytes.end());
    EXPECT_TRUE(contains(log, "CRASH: exception C0000005 at ")) << log;
    EXPECT_TRUE(contains(log, "write_nowhere()+0x")) << log;
}

}  // namespace
