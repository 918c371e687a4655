// Names of files that are no text: Windows keeps half a character where a program cut a name short.
#include "host/files.h"
#include "host/windows/wide.h"

#include <gtest/gtest.h>

TEST(FileNamesTest, NeedNotBeText) {
    EXPECT_EQ(utf8(L"sheep \xD83D.cue"), "sheep \uFFFD.cue");
    EXPECT_EQ(utf8(L"\xDC11\xD83D"), "\uFFFD\uFFFD");
    EXPECT_EQ(utf8(wide("sheep 🐑 é €")), "sheep 🐑 é €");
    EXPECT_EQ(utf8(wide("M\xFCller")), "Müller");
    EXPECT_FALSE(files_exists("no such \xFF"));
}
