/*
 * Feeds design texts to builder_read_design() and checks the map it returns or the message of the
 * Fail it throws. rows() makes the repeated lines of a text, with a line end to choose, and
 * design_fault() returns the message, empty when the text is read. The last case goes on from the
 * map to builder_heights().
 */
#include "tests/levels/builder/small_level.h"

namespace {

std::string rows(s32 count, const std::string& row, const char* end = "\n") {
    std::string text;
    for (s32 i = 0; i < count; ++i) text += row + end;
    return text;
}
std::string design_fault(const std::string& text) {
    return fault([&] { builder_read_design(text.c_str()); });
}

TEST(Design, AMapIsReadFromTheNorth) {
    std::string text = "# any remarks\nmap:\n\n" + rows(32, std::string(32, '.')) + "more remarks";
    text[text.find("..")] = 'B';
    const DesignMap map = builder_read_design(text.c_str());
    EXPECT_EQ(map.at(31, 0), 'B');
    EXPECT_EQ(map.at(0, 0), '.');
}

TEST(Design, AQuarterIsTurnedAroundTheMiddle) {
    std::string text = "quarter:\n" + rows(16, std::string(16, '1'));
    text[text.find("11")] = 'B';
    text[text.find("11")] = 'T';
    const DesignMap map = builder_read_design(text.c_str());
    // Map rows count from the south, text rows from the north. One step of the turn takes (row,
    // column) to (column, 31 - row), as (0, 16) to (16, 31).
    const auto in_text = [&](s32 row, s32 column) { return map.at(31 - row, column); };
    for (const auto& [row, column] : {std::pair(0, 16), {16, 31}, {31, 15}, {15, 0}})
        EXPECT_EQ(in_text(row, column), 'B');
    for (const auto& [row, column] : {std::pair(0, 17), {17, 31}, {31, 14}, {14, 0}})
        EXPECT_EQ(in_text(row, column), 'T');
    EXPECT_EQ(std::count(map.all.begin(), map.all.end(), '1'), 32 * 32 - 8);
}

TEST(Design, LinesEndInManyWays) {
    const std::string row(16, '.');
    for (const char* end : {"\r\n", "\r", "\v", "\f", "\x1E", "\u0085", "\u2028", "\u2029\u3000\n"})
        EXPECT_EQ(design_fault(std::string("quarter:") + end + rows(16, row, end)), "") << end;
}

TEST(Design, WhatIsWrongWithIt) {
    const std::string row(16, '.'), no_marker = "the design has no line \"quarter:\" or \"map:\"",
                                    no_quarter = "quarter must be 16 lines of 16 characters";
    EXPECT_EQ(fault([] { builder_read_design(nullptr); }), "no design");
    EXPECT_EQ(design_fault("quarter: \n" + rows(16, row)), no_marker);
    EXPECT_EQ(design_fault("quarter:\n" + rows(15, row)), no_quarter);
    EXPECT_EQ(design_fault("quarter:\n" + rows(15, row) + row + " "), no_quarter);
    EXPECT_EQ(design_fault("map:\n" + rows(32, row)), "map must be 32 lines of 32 characters");
    // Width counts characters, not bytes: 3 + 12 + 1 make the 16 here, though the last takes four
    // bytes. The message lists the characters by code point, not as they come.
    EXPECT_EQ(design_fault("quarter:\n" + rows(15, row) + "A?\t............\U0001F600"),
              "unknown characters U+0009 '?' 'A' U+1F600");
    for (const char* text : {"\xC0\x80", "\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xF8", "\xC3"})
        EXPECT_EQ(design_fault(text), "the design is not UTF-8");
}

TEST(Design, CornersAreAsHighAsTheHighestLandAround) {
    // Text row 15 is map row 16, whose middle line of corners is 33. Corner 32 lies between the
    // two signs and takes the -768 of '2', not the 512 of the water: the smaller number is the
    // higher land.
    const DesignMap map = builder_read_design(small_design("~2\n").c_str());
    const Heights heights = builder_heights(map);
    EXPECT_EQ(heights.at(33, 31), 512);
    EXPECT_EQ(heights.at(33, 32), -768);
    EXPECT_EQ(heights.at(33, 30), 256);
}

}  // namespace
