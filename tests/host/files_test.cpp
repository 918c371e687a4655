#include "host/files.h"
#include "tests/host/kill_before_call.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

struct Files : testing::Test {
    const std::string folder = testing::TempDir() + "files_test_" + std::to_string(getpid()) + "/";
    Files() { files_create_directories(folder + "a\\b/c"); }
    ~Files() override { std::filesystem::remove_all(folder); }

    std::vector<u8> read(const std::string& name) {
        std::vector<u8> bytes;
        EXPECT_EQ(files_read(folder + name, bytes), FileRead::ok);
        return bytes;
    }
};

TEST_F(Files, FoldersOfEitherSeparatorAreMade) { EXPECT_TRUE(files_is_folder(folder + "a/b/c")); }

TEST_F(Files, MissingAndUnreadableAreToldApart) {
    std::vector<u8> bytes;
    EXPECT_EQ(files_read(folder + "none", bytes), FileRead::missing);
    EXPECT_EQ(files_read(folder + "a", bytes), FileRead::unreadable);
}

TEST_F(Files, AListTakesNamesByTheirWholeSuffix) {
    for (const char* name : {"b.bin", "a.BIN", "x.binary", ".bin.new"}) files_write(folder + name, {});
    files_create_directories(folder + "folder.bin");
    EXPECT_EQ(files_list(folder, ".bin"), (std::vector<std::string>{"a.BIN", "b.bin"}));
}

TEST_F(Files, AKilledWriterLeavesTheOldFileOrTheNew) {
    const std::vector<u8> old(20000, 'a'), fresh(30000, 'b');
    int old_ones = 0;
    for (int call = 1;; ++call) {
        files_write(folder + "file", old);
        const bool killed = kill_before_call(call, [&] { files_write_whole(folder + "file", fresh); });
        const std::vector<u8> now = read("file");
        ASSERT_TRUE(now == (killed ? old : fresh) || now == fresh) << "call " << call << ": " << now.size() << " bytes";
        old_ones += now == old;
        if (!killed) break;
    }
    EXPECT_GT(old_ones, 5);
}

}  // namespace
