// The game program itself, as a player has it: picture, buttons, refusals.
#include "sample/game/status.h"
#include "tests/windows/png.h"
#include "tests/windows/windows_test.h"

#include <cstring>
#include <set>

namespace {

const std::string& program() {
    static const std::string path = program_folder() + "..\\VornGommels\\VornGommels.exe";
    return path;
}

// The exit code. Everything the program writes lands in `folder`.
DWORD run(const std::string& folder, const std::string& arguments,
          const std::vector<std::pair<const wchar_t*, std::string>>& environment) {
    files_create_directories(folder);
    const std::string ini =  // small: the graphics card is software here
        "ini_version = 4\nskip_intro = off\nresolution_scale = 1\nwindow_width = 640\nwindow_height = 360\n";
    files_write(folder + "settings.ini", {reinterpret_cast<const u8*>(ini.data()), ini.size()});
    std::vector<std::pair<const wchar_t*, std::string>> all = {{L"VG_HIDDEN", "1"},
                                                               {L"VG_TURBO", "1"},
                                                               {L"VG_INI", folder + "settings.ini"},
                                                               {L"VG_LOG", folder + "log"},
                                                               {L"VG_CARD_DIR", folder + "cards"},
                                                               {L"VG_SHOT_DIR", folder.substr(0, folder.size() - 1)}};
    all.insert(all.end(), environment.begin(), environment.end());
    const std::wstring old_log = _wgetenv(L"VG_LOG"), old_shots = _wgetenv(L"VG_SHOT_DIR");
    for (const auto& [name, value] : all) set_environment(name, value);

    std::wstring command = path_from_utf8("\"" + program() + "\" " + arguments).native();
    STARTUPINFOW start{};
    start.cb = sizeof start;
    PROCESS_INFORMATION process{};
    DWORD code = ~0u;
    if (CreateProcessW(nullptr, command.data(), nullptr, nullptr, TRUE, 0, nullptr, nullptr, &start, &process)) {
        if (WaitForSingleObject(process.hProcess, 300'000) == WAIT_TIMEOUT) {
            ADD_FAILURE() << "the program hangs";
            TerminateProcess(process.hProcess, ~0u);
        }
        GetExitCodeProcess(process.hProcess, &code);
        CloseHandle(process.hProcess);
        CloseHandle(process.hThread);
    }
    for (const auto& [name, value] : all) _wputenv_s(name, L"");
    _wputenv_s(L"VG_LOG", old_log.c_str());
    _wputenv_s(L"VG_SHOT_DIR", old_shots.c_str());
    return code;
}

TEST(Program, PlaysTheSampleDisc) {
    const std::string folder = test_folder() + "pl\xC3\xA4y\\";  // a name outside ASCII
    const std::string disc = "\"" + program_folder() + "..\\sample\\sample.cue\"";
    ASSERT_EQ(
        run(folder, disc,
            {{L"VG_INPUT", "60=start;66="}, {L"VG_FRAMES", "151"}, {L"VG_SHOT_AT", "148"}, {L"VG_RAM_DUMP", "150"}}),
        0u)
        << text_of(folder + "log");
    const std::string ram = text_of(folder + "ram.bin");
    ASSERT_EQ(ram.size(), 16u << 20);
    GameStatus status;
    std::memcpy(&status, &ram[kStatusAddress & 0xFFFFFF], sizeof status);
    EXPECT_EQ(status.players, 1u) << "the first pad has pressed Start";

    const Picture picture = read_png(folder + "shot_0000.png");
    ASSERT_EQ(picture.width, 640u);
    ASSERT_EQ(picture.height, 360u);
    EXPECT_GT(std::set<u32>(picture.pixels.begin(), picture.pixels.end()).size(), 300u);
    EXPECT_EQ(picture.at(8, 180), 0u) << "beside the picture";
    EXPECT_NE(picture.at(320, 180), 0u);
    EXPECT_TRUE(contains(text_of(folder + "log"), "shaders: present shaders precompiled\n"));
}

TEST(Program, SaysWhyItCannotStart) {
    const std::string folder = test_folder() + "refused\\";
    EXPECT_EQ(run(folder, "", {}), 0u) << "no disc, and nobody to ask for one";
    files_write(folder + "empty.cue", {});
    EXPECT_EQ(run(folder, "\"" + folder + "empty.cue\"", {}), 1u);
    EXPECT_TRUE(contains(text_of(folder + "log"), "FATAL: Cannot open the disc image:\n" + folder + "empty.cue"))
        << text_of(folder + "log");
    EXPECT_EQ(
        run(folder, "\"" + program_folder() + "..\\sample\\sample.cue\"", {{L"WINE_D3D_CONFIG", "renderer=no3d"}}), 1u);
    EXPECT_TRUE(contains(text_of(folder + "log"), "FATAL: Direct3D 11 is not available\n")) << text_of(folder + "log");
}

}  // namespace
