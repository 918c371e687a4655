/*
 * Checks what is logged about an image's tables of functions and cases when its functions are
 * first looked up. The fixture loads the image and builds the registry; the tests then write small
 * MIPS functions and table entries into emulated memory and capture what two lookups print. Tables
 * that fit the code must leave the log empty, others get a line for each fault.
 */
#include "console/image_tables.h"

#include "loaded_image.h"
#include "mips.h"

#include <gtest/gtest.h>

namespace {

// At the end of an image, where the game has none of its own tables.
constexpr auto methods = method_table<kRot, 0x800CD100, 3>;
constexpr auto routines = function_table<kRot, 0x800CD140, 2>;
constexpr auto cases = case_table<kRot, 0x800CD180, 4>;
constexpr u32 kFirst = 0x800CD000, kSecond = 0x800CD010, kThird = 0x800CD028, kKnown = 0x800CD014_case;

void nothing(CpuState&) {}
const TranslatedFunctions functions(kRot, {{kFirst, nothing}, {kSecond, nothing}, {kThird, nothing}});

struct ImageTables : testing::Test {
    ImageTables() {
        bus_init();
        cpu_build_registry();
        load_image(kRot);
    }
    // The second lookup is inside the capture too, so a message that it repeated or added would
    // show in the log.
    static std::string log_of_first_call() {
        testing::internal::CaptureStdout();
        EXPECT_EQ(cpu_lookup(kFirst), nothing);
        EXPECT_EQ(cpu_lookup(kSecond), nothing);
        return testing::internal::GetCapturedStdout();
    }
};

TEST_F(ImageTables, NothingIsSaidOfADiscThatAgrees) {
    EXPECT_EQ(log_of_first_call(), "") << "no tables and no code";

    cpu_build_registry();
    const u32 one = mips::addiu(mips::v0, 0, 1), end = mips::jr(mips::ra);
    // The second function begins at word 4: the first returns at word 1, has its delay slot at
    // word 2 and is padded by a nop. Word 13 follows the third function's delay slot, so kThird +
    // 0xC counts as a beginning as well.
    mips::place(kFirst, {one, end, mips::nop, mips::nop, one, one, end, one, mips::nop, mips::nop, one, end, one, one});
    methods[1].method = kSecond;
    methods[2].method = kThird;
    routines[0] = kThird + 0xC;  // nobody has written it
    for (u32 i = 0; i < 4; ++i) cases[i] = kKnown;
    EXPECT_EQ(log_of_first_call(), "");
}

TEST_F(ImageTables, WhatDoesNotHoldIsSaidInALineEach) {
    const u32 one = mips::addiu(mips::v0, 0, 1), end = mips::jr(mips::ra);
    mips::place(kFirst, {one, one, one, one, one, one, end, one, mips::nop, mips::nop, one, end, one});
    methods[0].method = kThird;
    methods[1].method = kThird + 4;  // inside it
    methods[2].method = 0x12345678;
    // Index 3 is one past the table's end; a function there shows that the table was declared too
    // short, as cases[4] does below.
    methods[3].method = kSecond;
    routines[0] = kThird + 1;
    for (const u32 i : {0, 2, 4}) cases[i] = kKnown;
    cases[1] = kKnown + 4;
    const std::string log = log_of_first_call();
    EXPECT_NE(log.find("functions begin where no other ends: 800CD010\n"), std::string::npos) << log;
    EXPECT_NE(log.find("ROT.BIN: 2 of 3 entries at 800CD100 are no functions: 800CD02C 12345678\n"), std::string::npos);
    EXPECT_NE(log.find("ROT.BIN: the functions at 800CD100 are more than 3\n"), std::string::npos);
    EXPECT_NE(log.find("ROT.BIN: 1 of 2 entries at 800CD140 are no functions: 800CD029\n"), std::string::npos);
    EXPECT_NE(log.find("ROT.BIN: 2 of 4 cases at 800CD180 are unknown: 800CD018 00000000\n"), std::string::npos);
    EXPECT_NE(log.find("ROT.BIN: the cases at 800CD180 are more than 4\n"), std::string::npos);
}

}  // namespace
