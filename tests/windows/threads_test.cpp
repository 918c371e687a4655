// Threads that end before anybody looks at them, begun by several others at once.
#include "host/platform.h"
#include "host/threads.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

TEST(ThreadsTest, EachRunsOnce) {
    constexpr int kEach = 4000;
    std::vector<std::atomic<int>> runs(4 * kEach);
    std::atomic<int> all = 0;
    const auto start_them = [&](int first) {
        for (int i = first; i < first + kEach; ++i)
            ASSERT_TRUE(thread_start([&, i] { ++runs[std::size_t(i)], ++all; }));
    };
    {
        std::vector<std::jthread> starters;
        for (int i = 0; i < 4; ++i) starters.emplace_back(start_them, i * kEach);
    }
    for (int i = 0; i < 1000 && all < 4 * kEach; ++i) platform_sleep(10);
    for (const std::atomic<int>& count : runs) ASSERT_EQ(count, 1);
}
