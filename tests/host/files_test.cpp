#include "host/files.h"

#include <gtest/gtest.h>
#include <csignal>
#include <sys/wait.h>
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

// The writer is killed at any moment of its work: what is read then is one of the two versions, whole.
TEST_F(Files, AKilledWriterLeavesTheOldFileOrTheNew) {
    const std::vector<u8> versions[] = {std::vector<u8>(20000, 'a'), std::vector<u8>(30000, 'b')};
    ASSERT_TRUE(files_write_whole(folder + "file", versions[0]));
    for (int i = 0; i < 500; ++i) {
        const pid_t writer = fork();
        if (writer == 0)
            for (int n = 0;; ++n) files_write_whole(folder + "file", versions[n & 1]);
        usleep(useconds_t(i * 37 % 1500));
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        const std::vector<u8> now = read("file");
        ASSERT_TRUE(now == versions[0] || now == versions[1]) << "try " << i << ": " << now.size() << " bytes";
    }
}

}  // namespace
