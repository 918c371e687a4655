// An update from a release service to the restarted launcher, and what may be wrong with a release.
#include "launcher/editor/files.h"
#include "launcher/launcher.h"
#include "launcher/system.h"
#include "launcher/updates/updates.h"
#include "launcher/updates/install.h"
#include "launcher/updates/releases.h"
#include "host/windows/sha256.h"
#include "tests/launcher/windows/release_server.h"
#include "tests/levels/package_builder.h"
#include "tests/windows/windows_test.h"

#include <functional>

namespace {

struct UpdateTest : testing::Test {
    ReleaseServer server;
    const std::string folder = test_folder() + "program\\";
    UpdateProgress progress;

    UpdateTest() {
        update_remove_tree(folder);
        files_create_directories(folder);
        install_gate = InstallGate::free;
        wchar_t system[MAX_PATH];
        GetSystemDirectoryW(system, MAX_PATH);
        copy(program_folder() + "tar_stand_in.exe", utf8_from_path(system) + "\\tar.exe");
    }

    static void copy(const std::string& from, const std::string& to) {
        ASSERT_TRUE(CopyFileW(path_from_utf8(from).c_str(), path_from_utf8(to).c_str(), FALSE)) << from;
    }
    static std::string release_path(const ReleaseSource& source, const std::string& file) {
        return "/" + std::string(source.repository) + "/releases/download/v1.1/" + file;
    }
    std::vector<ZipMember> package = {{"VornGommels.exe", bytes_of("MZ new game")},
                                      {"VornGommelsLauncher.exe", bytes_of("MZ new launcher")},
                                      {"licenses/SDL3.txt", bytes_of("new")},
                                      {"CHANGELOG.md", bytes_of("# Changelog\n## 1.1 - today\n")}};
    std::string sums;

    void release(const std::string& version = "1.1", const ReleaseSource& source = kLauncherReleases) {
        const std::vector<u8> zip = make_zip(package);
        const std::string name = update_package_name(source, version);
        sums = sha256_hex(zip) + "  " + name + "\n";
        server.answer(release_path(source, name), {zip.begin(), zip.end()});
        server.answer(release_path(source, "SHA256SUMS.txt"), sums);
        server.answer(release_path(source, "SHA256SUMS.txt.sig"), server.sign(sums));
    }
    std::string install(const char* tag = "v1.1") { return update_install(folder, tag, progress); }
};

TEST_F(UpdateTest, TheLauncherReplacesItselfAndStartsAgain) {
    const std::string launcher = folder + "VornGommelsLauncher.exe", log = test_folder() + "update.log";
    copy(program_folder() + "..\\VornGommels\\VornGommelsLauncher.exe", launcher);
    files_write(folder + "CHANGELOG.md", bytes_of("old"));
    SetFileAttributesW(path_from_utf8(folder + "CHANGELOG.md").c_str(), FILE_ATTRIBUTE_READONLY);
    files_read(launcher, package[1].data);
    package[1].data.push_back('!');
    release();
    server.answer("/repos/" + std::string(kLauncherReleases.repository) + "/releases/latest",
                  R"({"tag_name": "v1.1"})");

    ChildProgram program;
    ASSERT_TRUE(program.start({.program = launcher,
                               .folder = folder,
                               .environment = {"VG_UPDATE_AUTO=1", "VG_UPDATE_LOG=" + log, "VG_UPDATE_VERSION=1.0",
                                               "VG_INI=" + test_folder() + "update.ini"}}));
    while (!contains(text_of(log), "cleanup ") && !contains(text_of(log), "failed")) Sleep(50);
    for (const char* line :
         {"check: latest 'v1.1' (this is 1.0)", "installed 1.1 (4 files)", "started after the update", "cleanup done"})
        EXPECT_TRUE(contains(text_of(log), line)) << text_of(log);
    program.stop();
    std::vector<u8> now;
    files_read(launcher, now);
    EXPECT_TRUE(now == package[1].data);
    EXPECT_EQ(text_of(folder + "licenses\\SDL3.txt"), "new");
    EXPECT_FALSE(files_exists(folder + "update") || files_exists(launcher + ".old"));
}

TEST_F(UpdateTest, RefusesWhatIsNotTheSignedRelease) {
    const std::string zip = "VornGommels-1.1-win.zip", list = "SHA256SUMS.txt", signature = "SHA256SUMS.txt.sig";
    const auto put = [&](const std::string& file, const std::string& body, int status = 200, std::size_t cut_off = 0) {
        server.answer(release_path(kLauncherReleases, file), body, status, cut_off);
    };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"the release has no SHA256SUMS.txt", [&] { put(list, "", 404); }},
        {"the release is not signed", [&] { put(signature, "", 404); }},
        {"the release's signature is not valid", [&] { put(signature, server.sign(sums + " ")); }},
        {"the release's signature is not valid", [&] { put(signature, "c2lnbmVk"); }},
        {"the release's signature is not valid", [&] { put(list, sums + sums); }},
        {"the release's signature is not valid", [&] { set_environment(L"VG_UPDATE_TEST_KEY", ""); }},
        {"the release has no Windows package", [&] { release("1.2"); }},
        {"couldn't download the release", [&] { put(zip, "", 500); }},
        {"couldn't download the release", [&] { put(zip, "PK", 200, 1); }},
        {"the download is damaged (not the signed file)", [&] { put(zip, "PK"); }},
        {"couldn't unpack the package",
         [&] {
             sums = sha256_hex(bytes_of("PK")) + "  " + zip;
             put(zip, "PK"), put(list, sums), put(signature, server.sign(sums));
         }},
        {"the package holds an unexpected file: steam.dll",
         [&] {
             package.push_back({"steam.dll", {}}), release();
         }},
        {"the launcher was closed", [&] { install_gate = InstallGate::closing; }},
    };
    files_write(folder + "VornGommels.exe", bytes_of("MZ old"));
    const std::vector<ZipMember> good = package;
    const std::string key = test_folder() + "key";
    for (const auto& [error, spoil] : cases) {
        package = good;
        set_environment(L"VG_UPDATE_TEST_KEY", key);
        release();
        spoil();
        EXPECT_EQ(install(), error);
        EXPECT_EQ(files_list(folder, ""), std::vector<std::string>{"VornGommels.exe"}) << error;
        EXPECT_EQ(text_of(folder + "VornGommels.exe"), "MZ old") << error;
    }
    EXPECT_EQ(install("latest"), "the release's name is not a version");
}

TEST_F(UpdateTest, AFileInUseKeepsTheOldVersion) {
    const char* names[] = {"VornGommels.exe", "VornGommelsLauncher.exe", "CHANGELOG.md"};
    for (const char* name : names) files_write(folder + name, bytes_of("MZ old"));
    release();
    for (const char* used : names) {
        const HANDLE lock = CreateFileW(path_from_utf8(folder + used).c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr,
                                        OPEN_EXISTING, 0, nullptr);
        EXPECT_EQ(install(), "couldn't replace " + std::string(used));
        for (const char* name : names) EXPECT_EQ(text_of(folder + name), "MZ old") << used;
        EXPECT_FALSE(files_exists(folder + "licenses\\SDL3.txt"));
        CloseHandle(lock);
    }
    EXPECT_EQ(install(), "");
    EXPECT_EQ(text_of(folder + "VornGommels.exe"), "MZ new game");
}

TEST_F(UpdateTest, AsksForTheLatestReleaseAndItsNotes) {
    const std::string api = "/repos/" + std::string(kLauncherReleases.repository);
    const auto ask = [&](int status, const std::string& body) {
        server.answer(api + "/releases/latest", body, status);
        return update_latest_release_with_notes(kLauncherReleases, "1.0");
    };
    EXPECT_EQ(ask(429, "").error, "GitHub is limiting requests, try again later");
    EXPECT_EQ(ask(500, "").error, "GitHub answered 500");
    EXPECT_EQ(ask(404, "").error + ask(404, "").tag, "");
    EXPECT_EQ(ask(200, R"({"tag_name": "latest"})").error, "GitHub's answer named no version");

    const std::string answer = R"({"tag_name": "v1.1+2", "body": "From the release"})";
    EXPECT_EQ(ask(200, answer).notes, "From the release");
    server.answer(api + "/contents/CHANGELOG.md?ref=v1.1%2B2", "## 1.1\n- New\n## 1.0\n- Old\n");
    server.take_requests();
    EXPECT_EQ(ask(200, answer).notes, "## 1.1\n- New");
    const std::vector<std::string> requests = server.take_requests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_TRUE(contains(requests[0], "Accept: application/vnd.github+json\r\n"));
    EXPECT_TRUE(contains(requests[1], "Accept: application/vnd.github.raw\r\n"));

    const std::string most(1 << 20, ' ');
    EXPECT_EQ(ask(200, answer + most.substr(answer.size())).tag, "v1.1+2");
    EXPECT_EQ(ask(200, answer + most).error, "couldn't reach GitHub");
}

TEST_F(UpdateTest, TheLevelEditorComesFromItsOwnReleases) {
    launcher.game_folder = folder;
    std::string told, installed;
    const auto fetch = [&](const std::string& tag, const std::string& game) {
        server.answer("/repos/" + std::string(kEditorReleases.repository) + "/releases/latest",
                      R"({"tag_name": ")" + tag + "\"}");
        return editor_fetch({true, game, folder + "data", progress, [&](const std::string& text) { told = text; },
                             [&](const std::string& version) { installed = version; }});
    };
    const std::string game = program_folder() + "tar_stand_in.exe";  // it knows nothing of levels
    package = {{"editor/VERSION", bytes_of("v1.1")}, {"python/python.exe", bytes_of("MZ")}};
    EXPECT_EQ(fetch("v1.1", folder + "VornGommelsEU.exe"),
              "this folder has no game for this disc (VornGommelsEU.exe is missing)");
    EXPECT_EQ(fetch("v0.1.4", game), "the level editor's release (v0.1.4) is older than this launcher needs (v0.1.5)");
    EXPECT_EQ(fetch("v1.1", game), "the release has no SHA256SUMS.txt");
    release("1.1", kEditorReleases);
    EXPECT_EQ(fetch("v1.1", game), "the game couldn't copy the disc's files (exit code 1)");
    EXPECT_EQ(editor_installed_version() + installed, "v1.1v1.1");
    EXPECT_EQ(told, "Copying the disc's levels for the editor");
    files_create_directories(folder + "data\\estratto");
    files_write(folder + "data\\estratto\\GOMMELS.DAT.orig", {});
    EXPECT_EQ(fetch("v1.1", folder + "VornGommelsEU.exe"), "");
    EXPECT_EQ(fetch("v1.0.9", game), "the level editor's release (v1.0.9) is older than the installed one (v1.1)");
}

}  // namespace
