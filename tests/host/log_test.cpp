#include "host/log.h"

#include "host/files.h"

#include <gtest/gtest.h>
#include <cstdlib>
#include <unistd.h>

namespace {

// A process of its own, because the log begins with its first line.
TEST(Log, TheFileHoldsThisRunUpToItsLimit) {
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    setenv("VG_LOG", (testing::TempDir() + "log_test_" + std::to_string(getpid())).c_str(), 0);  // the child's as well
    setenv("VG_LOG_TIME", "", 1);
    const std::string path = getenv("VG_LOG");
    files_write(path, std::vector<u8>(100, 'x'));
    EXPECT_EXIT(
        {
            if (!std::freopen("/dev/null", "w", stdout)) std::abort();
            log_printf("netplay: stamped\n");
            log_printf("cd: plain\n");
            log_once("key", "once\n");
            log_once("key", "twice\n");
            for (int i = 0; i < 8200; ++i) log_printf("%05000d", i);
            platform_fatal("said to the player, and no longer to the file");
        },
        testing::ExitedWithCode(1), "");
    std::vector<u8> bytes;
    files_read(path, bytes);
    files_remove(path);
    const std::string log(bytes.begin(), bytes.end());
    const std::size_t stamp = std::string("\n23:59:59.999 ").size(), first = log.find("netplay: stamped");
    ASSERT_GT(first, stamp);
    EXPECT_NE(log.substr(0, first - stamp).find("addresses, names, room codes and chat"), log.npos);
    EXPECT_EQ(log[first - stamp], '\n');
    EXPECT_TRUE(log.substr(first).starts_with("netplay: stamped\ncd: plain\nonce\n0000")) << log.substr(0, 300);
    EXPECT_TRUE(log.ends_with("0log size limit reached, further output dropped\n"));
    EXPECT_LT(log.size(), (32u << 20) + 50);
}

}  // namespace
