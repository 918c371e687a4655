#include "additions/overlay/notices.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> lines_of(const std::vector<NoticeLine>& lines) {
    std::vector<std::string> texts;
    for (const NoticeLine& line : lines) texts.push_back((line.is_first ? "" : "> ") + line.text);
    return texts;
}

struct NoticesOfATest : testing::Test {
    Notices notices;

    // What stands there after so many milliseconds, with its strength.
    std::string after(s64 milliseconds) {
        std::vector<NoticeBox> boxes = notices.after(0);
        for (; milliseconds > 0; milliseconds -= 50) boxes = notices.after(50);
        std::string text;
        for (const NoticeBox& box : boxes) text += box.lines[0].text + std::to_string(box.strength) + " ";
        return text;
    }
};

TEST(Notice, IsWrappedIntoLines) {
    using Lines = std::vector<std::string>;
    EXPECT_EQ(lines_of(notice_wrap("Could not save to the memory card.\nThe log says which file.")),
              (Lines{"Could not save to the memory card.", "> The log says which file."}));
    EXPECT_EQ(lines_of(notice_wrap("  SCORE  P1 \n\n P2 ")), (Lines{"SCORE P1", "> P2"}));
    EXPECT_EQ(lines_of(notice_wrap(" \n ")), Lines{});
    EXPECT_EQ(lines_of(notice_wrap("Zoë: " + std::string(40, 'M'))),
              (Lines{"Zoë:", std::string(30, 'M'), std::string(10, 'M')}));
    EXPECT_EQ(notice_wrap("a\nb\nc\nd\ne\nf\ng\nh").size(), 6u);
}

TEST_F(NoticesOfATest, ComeAndGo) {
    notices.post("A", 1);
    EXPECT_EQ(after(0), "A0 ");
    EXPECT_EQ(after(50), "A5 ");
    EXPECT_EQ(after(100), "A16 ");
    EXPECT_EQ(after(650), "A8 ");
    notices.post("A", 2);
    EXPECT_EQ(after(0), "A0 ") << "it comes anew";
    notices.post("A", 1);
    EXPECT_EQ(after(1500), "A16 ") << "and stays until the later end";
    EXPECT_EQ(after(500), "");
    notices.post("Question", 5);
    notices.withdraw("Question");
    notices.withdraw("Question");
    EXPECT_EQ(after(0), "");
}

TEST_F(NoticesOfATest, WaitForPictures) {
    notices.post("A", 1);
    notices.after(60'000);
    EXPECT_EQ(after(100), "A16 ");
}

TEST_F(NoticesOfATest, TheStatusStaysWhileItIsRenewed) {
    notices.set_status("10 s");
    for (const char* text : {"A", "B", "C"}) notices.post(text, 9);
    EXPECT_EQ(after(1000), "10 s16 B16 C16 ") << "the oldest of the others goes";
    notices.set_status("9 s");
    EXPECT_EQ(after(1000), "9 s16 B16 C16 ");
    notices.set_status("");
    notices.set_status("");
    EXPECT_EQ(after(200), "9 s8 B16 C16 ");
    notices.set_status("8 s");
    EXPECT_EQ(after(1800), "B16 C16 8 s8 ");
    EXPECT_EQ(after(200), "B16 C16 ");
}

}  // namespace
