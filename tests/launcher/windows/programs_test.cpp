// Starting other programs: this test is the other program.
#include "launcher/system.h"

#include "host/environment.h"
#include "host/files.h"
#include "host/platform.h"

#include <gtest/gtest.h>

#include <windows.h>
#include <shellapi.h>

namespace {

const std::string kArguments[] = {"plain",          "",        "two words", R"(a "quote")",
                                  R"(C:\ends\in\)", R"(\\"\)", "Größe",     "%PATH%"};

TEST(ChildTest, DISABLED_PrintsWhatItWasGiven) {
    for (const std::string& argument : platform_arguments(0, nullptr)) std::printf("<%s>", argument.c_str());
    std::printf("[%s]\n", environment("VG_Test_Word").value_or("unset").c_str());
    platform_exit_process(7);
}
TEST(ChildTest, DISABLED_Stays) { Sleep(INFINITE); }

ProgramStart child(const std::string& test) {
    return {.program = platform_program_path(),
            .folder = program_folder(),
            .arguments = {"--gtest_also_run_disabled_tests", "--gtest_filter=ChildTest.DISABLED_" + test}};
}

TEST(ProgramsTest, ArgumentsEnvironmentAndOutputArrive) {
    SetEnvironmentVariableW(L"VG_TEST_WORD", L"inherited");
    ProgramStart start = child("PrintsWhatItWasGiven");
    start.arguments.insert(start.arguments.end(), std::begin(kArguments), std::end(kArguments));
    start.environment = {"vg_test_word=changed"};
    start.log = program_folder() + "child.log";
    EXPECT_EQ(launcher_run_and_wait(start), 7);

    std::vector<u8> bytes;
    ASSERT_EQ(files_read(start.log, bytes), FileRead::ok);
    const std::string output(bytes.begin(), bytes.end());
    std::string expected;
    for (const std::string& argument : kArguments) expected += "<" + argument + ">";
    EXPECT_NE(output.find(expected + "[changed]"), output.npos) << output;
    files_remove(start.log);

    start.log = program_folder() + "no such folder/child.log";
    EXPECT_EQ(launcher_run_and_wait(start), -1);
}

TEST(ProgramsTest, AProgramEndsWithItsOwner) {
    HANDLE process;
    {
        ChildProgram program;
        ASSERT_TRUE(program.start(child("Stays")));
        EXPECT_TRUE(program.running());
        program.stop();
        EXPECT_FALSE(program.running());
        EXPECT_EQ(program.exit_code(), 1);

        ASSERT_TRUE(program.start(child("Stays")));
        process = OpenProcess(SYNCHRONIZE, FALSE, program.id());
    }
    EXPECT_EQ(WaitForSingleObject(process, INFINITE), WAIT_OBJECT_0);
    CloseHandle(process);
}

}  // namespace
