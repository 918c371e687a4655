#include "host/files.h"
#include "launcher/updates/install.h"
#include "tests/host/kill_before_call.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using Folder = std::map<std::string, std::string>;  // every file below it, and what it holds

struct Install : testing::Test {
    // In memory: thousands of writes here wait for the disk.
    const std::string folder = "/dev/shm/install_test_" + std::to_string(getpid()) + "/";
    const Folder old_version = {{"VornGommels.exe", "MZ old game"},
                                {"VornGommelsLauncher.exe", "MZ old launcher"},
                                {"SDL3.dll", "MZ old library"},
                                {"CHANGELOG.md", "## 1.0"},
                                {"vorngommels.ini", "the player's own"}};
    const Folder package = {{"VornGommelsLauncher.exe", "MZ new launcher"},
                            {"VornGommels.exe", "MZ new game"},
                            {"licenses/SDL3.txt", "new licence"},
                            {"SDL3.dll", "MZ new library"},
                            {"CHANGELOG.md", "## 1.1"}};
    Folder new_version = package;

    Install() { new_version.insert({"vorngommels.ini", "the player's own"}); }
    ~Install() override { std::filesystem::remove_all(folder); }

    void write(const std::string& below, const Folder& files) {
        for (const auto& [name, text] : files) {
            const std::string path = folder + below + name;
            files_create_directories(path.substr(0, path.rfind('/')));
            ASSERT_TRUE(files_write(path, {reinterpret_cast<const u8*>(text.data()), text.size()}));
        }
    }
    void begin() {
        std::filesystem::remove_all(folder);
        files_create_directories(folder);
        write("", old_version);
        write("update/files/", package);
    }
    std::string replace() {
        std::vector<std::string> paths;
        update_list_files(folder + "update/files/", paths);
        return update_replace_files(folder, paths);
    }
    Folder installed(bool with_backups = true) const {
        Folder files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const std::string name = entry.path().lexically_relative(folder).string();
            std::vector<u8> bytes;
            if (entry.is_directory() || name.starts_with("update/")) continue;
            if (!with_backups && name.ends_with(".old")) continue;
            files_read(entry.path().string(), bytes);
            files[name] = {bytes.begin(), bytes.end()};
        }
        return files;
    }
};

TEST_F(Install, KeepsTheOldFilesUntilTheNewVersionRuns) {
    begin();
    EXPECT_EQ(replace(), "");
    Folder both = new_version;
    for (const char* name : {"VornGommels.exe", "VornGommelsLauncher.exe", "SDL3.dll", "CHANGELOG.md"})
        both[std::string(name) + ".old"] = old_version.at(name);
    EXPECT_EQ(installed(), both);
    EXPECT_TRUE(update_settle_backups(folder));
    EXPECT_EQ(installed(), new_version);
    EXPECT_FALSE(files_exists(folder + "update"));
}

TEST_F(Install, KilledAtAnyMomentItIsTheOldVersionOrTheNew) {
    int old_ones = 0;
    for (int call = 1;; ++call) {
        begin();
        const bool killed = kill_before_write(call, [&] { replace(); });
        ASSERT_TRUE(update_settle_backups(folder)) << "call " << call;
        const Folder now = installed();
        ASSERT_TRUE(now == (killed ? old_version : new_version) || now == new_version) << "call " << call;
        old_ones += now == old_version;
        if (!killed) break;
    }
    EXPECT_GT(old_ones, 20);
}

TEST_F(Install, KilledWhileItSettlesItSettlesAtTheNextStart) {
    int third_file = 0;  // the call before which three files are in place
    for (int moved = 0; moved < 3;) {
        begin();
        kill_before_write(++third_file, [&] { replace(); });
        moved = 0;
        for (const auto& [name, text] : package) moved += !files_exists(folder + "update/files/" + name);
    }
    for (int call = 1;; ++call) {
        begin();
        kill_before_write(third_file, [&] { replace(); });
        const bool killed = kill_before_write(call, [&] { update_settle_backups(folder); });
        ASSERT_TRUE(update_settle_backups(folder)) << "call " << call;
        ASSERT_EQ(installed(), old_version) << "call " << call;
        if (!killed) break;
    }
}

TEST_F(Install, WithoutItsJournalNoBackupIsGivenUp) {
    begin();
    write("", {{"SDL3.dll.old", "MZ the version that belongs to the rest"}});
    files_create_directories(folder + "update/journal.txt");  // cannot be read
    const Folder before = installed();
    EXPECT_FALSE(update_settle_backups(folder));
    EXPECT_EQ(installed(), before);
}

TEST_F(Install, AFullDiskChangesNothingAndIsTold) {
    int told = 0;
    for (int call = 1;; ++call) {
        begin();
        const FullDisk disk = fill_disk_at_write(call, [&] { return replace().empty(); });
        if (disk == FullDisk::never_met) break;
        ASSERT_EQ(installed(false), disk == FullDisk::survived ? new_version : old_version) << "call " << call;
        told += disk == FullDisk::told_by_work;
        ASSERT_TRUE(update_settle_backups(folder));
        ASSERT_EQ(installed(), disk == FullDisk::survived ? new_version : old_version) << "call " << call;
    }
    EXPECT_GT(told, 3);  // what is tried again is survived
}

TEST_F(Install, SettlingTrustsOnlyProgramsThatBeginAsSuch) {
    write("", {{"VornGommels.exe", ""},  // cut off on the way to the disk
               {"VornGommels.exe.old", "MZ old"},
               {"SDL3.dll.old", "MZ the only one"},
               {"README.txt", ""},
               {"README.txt.old", "old"},
               {"licenses/x.txt", "new"},
               {"licenses/x.txt.old", "old"},
               {"photo.old", "not ours"}});
    EXPECT_TRUE(update_settle_backups(folder));
    EXPECT_EQ(installed(), (Folder{{"VornGommels.exe", "MZ old"},
                                   {"SDL3.dll", "MZ the only one"},
                                   {"README.txt", ""},
                                   {"licenses/x.txt", "new"},
                                   {"photo.old", "not ours"}}));
}

TEST_F(Install, APackageHoldsOnlyWhatTheProgramConsistsOf) {
    begin();
    const std::string files = folder + "update/files/";
    const auto check = [&] {
        std::vector<std::string> paths;
        return update_list_files(files, paths) ? update_check_package(files, paths, "1.1") : "not only files";
    };
    EXPECT_EQ(check(), "");
    for (const std::string name : {"README.md", "licenses/more/x.txt", "licenses/a b", "maps/x.vgmap"}) {
        write("update/files/", {{name, ""}});
        EXPECT_TRUE(check().starts_with("the package holds an unexpected file: ")) << name;
        files_remove(files + name);
    }
    std::filesystem::create_symlink("/", files + "LICENSE");
    EXPECT_EQ(check(), "not only files");
    files_remove(files + "LICENSE");

    write("update/files/", {{"CHANGELOG.md", "# Changelog\n## Unreleased\n## 1.2 - today"}});
    EXPECT_EQ(check(), "the package is version 1.2, not 1.1");
    files_remove(files + "CHANGELOG.md");
    EXPECT_EQ(check(), "the package has no CHANGELOG.md");

    for (int i = 0; i < 253; ++i) write("update/files/licenses/", {{std::to_string(i), ""}});
    EXPECT_EQ(check(), "not only files");  // 257
}

}  // namespace
