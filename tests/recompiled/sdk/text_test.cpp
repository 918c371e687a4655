#include "sdk/format.h"
#include "sdk/memory.h"
#include "sdk/print.h"
#include "sdk/text.h"
#include "tests/recompiled/game_fixture.h"

#include <string>

namespace {

constexpr u32 kFormat = 0x80100000, kString = 0x80101000, kOut = 0x80102000, kNumber = 0x80103000;

struct TextLibrary : GameFixture {
    static std::string at(u32 address) {
        std::string copy;
        for (Text text{address}; *text; text = text + 1) copy += char(*text);
        return copy;
    }
    static Text put(u32 address, std::string_view letters) {
        text(address, letters);
        return {address};
    }

    template <class... Args>
    std::string formatted(std::string_view format, Args... args) {
        const u32 length = sdk_sprintf(cpu, Text{kOut}, put(kFormat, format), args...);
        EXPECT_EQ(length, at(kOut).size()) << format;
        return at(kOut);
    }
    template <class Action>
    static std::string logged(Action action) {
        testing::internal::CaptureStdout();
        action();
        return testing::internal::GetCapturedStdout();
    }
    template <class... Args>
    std::string printed(std::string_view format, Args... args) {
        return logged([&] { sdk_printf(cpu, put(kFormat, format), args...); });
    }
};

TEST_F(TextLibrary, FormatsIntoMemory) {
    EXPECT_EQ(formatted("%5d|%-5d|%05d|%+d|% d|%+ d", 42, 42, -42, 5, 5, 5), "   42|42   |-0042|+5| 5|+5");
    EXPECT_EQ(formatted("%.0d|%d|%.3d|%5.3d", 0, 0x80000000u, -7, 7), "0|-2147483648|-007|  007");
    EXPECT_EQ(formatted("%hd|%hu|%ld|%lu", 0x18000, 0x18000, -1, -1), "-32768|32768|-1|4294967295");
    EXPECT_EQ(formatted("%#o|%#o|%o|%x|%X|%#x|%#06x|%p", 8, 0, 8, 0xBEEF, 0xBEEF, 0, 0x1F, 0x1F),
              "010|0|10|beef|BEEF|0x0|0x001f|0000001F");
    EXPECT_EQ(formatted("%*c|%3c|100%%|%lc", -3, 'x', 'y', 'z'), "x  |  y|100%|z");
    EXPECT_EQ(formatted("%s|%.2s|%4s|%-9s|%#s", put(kString, "abc"), Text{kString}, Text{kString}, Text{kString},
                        put(kNumber, "\3defgh")),
              "abc|ab| abc|abc      |def");
    EXPECT_EQ(formatted("ab%n, then %k nothing", kNumber), "ab, then ");
    EXPECT_EQ((*Ptr<Ram<u32>>{kNumber}), 2u);
    EXPECT_EQ(formatted("at the end %"), "at the end ");
}

TEST_F(TextLibrary, PrintsToTheConsole) {
    EXPECT_EQ(printed("%5d|%-5d|%05d|%+d|% d|%+ d", 42, 42, -42, 5, 5, 5), "   42|42   |-0042|+5| 5|+5");
    EXPECT_EQ(printed("%.0d|%d|%+.3d|%5.3d|%05.3d", 0, 0, 7, 7, 7), "|0|+07|  007|  007");
    EXPECT_EQ(printed("%hu|%hD|%#.0x|%#x|%#X|%#o|%p", 0x8000, 0x8000, 0, 0xAB, 0xAB, 8, 0xAB),
              "4294934528|32768||0xab|0XAB|010|ab");
    EXPECT_EQ(printed("%*c|%s|%.2s|%5s|%y", -3, 'x', 0, put(kString, "abc"), Text{kString}), "x  |<none>|ab|  abc|y");
    EXPECT_EQ(printed("plain %d%n", 123, kNumber), "plain 123");
    EXPECT_EQ((*Ptr<Ram<u32>>{kNumber}), 3u);
    EXPECT_EQ(printed("\nabc\td\n\t|"), "\r\nabc     d\r\n        |");
    EXPECT_EQ(logged([&] { sdk_puts(cpu, {}); }), "<no text>");
    EXPECT_EQ(logged([&] { sdk_puts(cpu, put(kString, std::string(70, 'x'))); }), std::string(70, 'x'));
}

// Whatever a text file of the game asks for, it ends, and the host's memory is safe.
TEST_F(TextLibrary, HugeFieldsAreLimited) {
    EXPECT_EQ(formatted("%99999999999d", 1).size(), 0xFFFFu);
    EXPECT_EQ(formatted("%.*x", 0x7FFFFFFF, 1).size(), 0xFFFFu);
    EXPECT_EQ(formatted("%*d", s32(0x80000000), 1).size(), 0xFFFFu);
    *Ptr<Ram<u8>>{0xFFFFFFFF} = 'x';  // no memory lies there, and no string ends there
    EXPECT_EQ(formatted("%s", 0x10000000).size(), 0xFFFFu);
    EXPECT_EQ(printed("%.99999999999d", 1).size(), 0xFFFFu);
    *Ptr<Ram<u8>>{0x800344A9 + ' '} = 0;  // a blank that takes no column
    EXPECT_EQ(printed("\na\tb"), "\r\na        b");
}

TEST_F(TextLibrary, ReadsNumbers) {
    constexpr std::pair<const char*, s32> kNumbers[] = {
        {"  -12", -12}, {"--12", 12}, {"0x1F", 31}, {"0b101", 5}, {"017", 15},  {"09", 0},
        {"+5", 0},      {"", 0},      {"0", 0},     {"12z", 12},  {"\t\n7", 7}, {"4294967297", 1},
    };
    for (const auto& [text, number] : kNumbers) EXPECT_EQ(sdk_atoi(put(kString, text)), number) << text;
    EXPECT_EQ(sdk_atoi({}), 0);
}

TEST_F(TextLibrary, ComparesAndCopiesStrings) {
    const Text a = put(kString, "abc"), b = put(kFormat, "abd"), none{};
    EXPECT_EQ(sdk_strcmp(a, b), -1);
    EXPECT_EQ(sdk_strncmp(a, b, 2), 0);
    EXPECT_EQ(sdk_strncmp(a, b, -1), 0);
    EXPECT_EQ(sdk_strcmp(a, put(kNumber, "abc")), 0);
    EXPECT_EQ(sdk_strcmp(a, put(kNumber, "\xE9")), 'a' + 23);
    EXPECT_EQ(sdk_strcmp(a, none), 1);
    EXPECT_EQ(sdk_strcmp(none, a), -1);
    EXPECT_EQ(sdk_strcmp(none, none), 0);

    const Text out = put(kOut, "012345678");
    EXPECT_EQ(sdk_strncpy(out, a, 2), out);
    EXPECT_EQ(at(kOut), "ab2345678");
    sdk_strncpy(out, a, 6);
    EXPECT_EQ(at(kOut), "abc");
    EXPECT_EQ(at(kOut + 6), "678");
    EXPECT_EQ(sdk_strcat(out, b), out);
    EXPECT_EQ(at(kOut), "abcabd");
    EXPECT_EQ(sdk_strcat(out, out), none);
    EXPECT_EQ(sdk_strcpy(none, a), none);
    EXPECT_EQ(sdk_tolower('Q'), 'q');
    EXPECT_EQ(sdk_tolower(0xE9), -23);
}

TEST_F(TextLibrary, MovesBlocks) {
    const Bytes block = put(kOut, "abcdef"), none{};
    EXPECT_EQ(sdk_memmove(block + 1, block, 4), block + 1);
    EXPECT_EQ(at(kOut), "aabcdf");
    sdk_memmove(block, block + 1, 5);
    EXPECT_EQ(at(kOut), "abcdff");
    EXPECT_EQ(sdk_memcpy(block, block + 3, 0), block);
    EXPECT_EQ(sdk_memcpy(none, block, 3), none);
    EXPECT_EQ(sdk_memset(block, 'x', 0), none);
    EXPECT_EQ(sdk_memset(block, 'x', 2), block);
    EXPECT_EQ(at(kOut), "xxcdff");
    EXPECT_EQ(sdk_memchr(block, 'd', 6), block + 3);
    EXPECT_EQ(sdk_memchr(block, 0, 6), none);
    EXPECT_EQ(sdk_memchr(block, 0, 7), block + 6);
}

TEST_F(TextLibrary, WhatIsLongTakesLonger) {
    constexpr u32 kLength = 3000;
    const Bytes from{kString}, to{kOut};
    sdk_memset(from, 'a', kLength);
    from[kLength] = 0;
    put(kFormat, "%s");
    const auto is_charged = [](auto work) {
        const u64 before = cpu_instructions;
        work();
        return cpu_instructions - before >= kLength;
    };
    EXPECT_TRUE(is_charged([&] { sdk_memcpy(to, from, kLength); }));
    EXPECT_TRUE(is_charged([&] { sdk_bzero(to, kLength); }));
    EXPECT_TRUE(is_charged([&] { sdk_strlen(from); }));
    EXPECT_TRUE(is_charged([&] { sdk_strcpy(to, from); }));
    EXPECT_TRUE(is_charged([&] { sdk_strcmp(to, from); }));
    EXPECT_TRUE(is_charged([&] { sdk_sprintf(cpu, to, Text{kFormat}, from); }));
}

}  // namespace
