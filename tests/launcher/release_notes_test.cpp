#include "launcher/updates/json_strings.h"
#include "launcher/updates/notes.h"
#include "launcher/updates/releases.h"
#include "launcher/updates/versions.h"

#include <gtest/gtest.h>

namespace {

TEST(Versions, AreNumbersWithOrWithoutAV) {
    const std::pair<const char*, std::vector<int>> cases[] = {{"v1.2.3", {1, 2, 3}},
                                                              {"1.2.3-beta", {1, 2, 3}},
                                                              {"1..2", {1}},
                                                              {"1.2.", {1, 2}},
                                                              {"v", {}},
                                                              {"beta", {}},
                                                              {"99999999", {1000000}},
                                                              {"1.2.3.4.5.6.7.8.9", {1, 2, 3, 4, 5, 6, 7, 8}}};
    for (const auto& [text, numbers] : cases) EXPECT_EQ(update_version_parse(text), numbers) << text;
    EXPECT_TRUE(update_version_newer("v1.10.0", "1.9.9"));
    EXPECT_FALSE(update_version_newer("1.2", "v1.2.0") || update_version_newer("v1.2.0", "1.2"));
    EXPECT_TRUE(update_version_valid("v1.0-rc.1+build_2"));
    for (const char* text : {"", "latest", "1.0/../x", "1 0", "1.00000000000000000000000000000000000000000"})
        EXPECT_FALSE(update_version_valid(text)) << text;
}

TEST(ReleaseAnswer, OnlyTextsOfTheOutermostObjectCount) {
    const char* answer = R"({"author":{"tag_name":"no"},"id":7,"assets":[{"tag_name":"nor this"}],"draft":false,
        "name":"say \"tag_name\"","tag_name":"v1.2","body":"a\n\"b\" \u00e9 \ud83d\ude00 \ude00\ud83d \u12 \/"})";
    EXPECT_EQ(update_json_raw_string(answer, "tag_name"), "v1.2");
    EXPECT_EQ(update_json_string(answer, "body"), U"a\n\"b\" é 😀 \uFFFD\uFFFD \uFFFD12 /");
    EXPECT_EQ(update_json_string(answer, "id"), std::nullopt);
    for (const char* broken : {"", "{\"tag_name", "{\"tag_name\":", "{\"tag_name\":\"\\", "]]]{{"})
        EXPECT_EQ(update_json_raw_string(broken, "tag_name"), "") << broken;
    EXPECT_EQ(update_json_unescape(std::string(20000, 'x')).size(), 16384u);
}

TEST(ReleaseAnswer, BytesThatAreNoUtf8BecomeReplacements) {
    // Cut short, overlong, a surrogate, too high, and bytes that begin nothing.
    EXPECT_EQ(update_json_unescape("\xE2\x82"), U"\uFFFD");
    EXPECT_EQ(update_json_unescape("\xE2\x82z\xE0\x80\x80|\xED\xA0\x80|\xF4\x90\x80\x80|\xC0\xFF"),
              U"\uFFFDz\uFFFD|\uFFFD|\uFFFD|\uFFFD\uFFFD");
}

constexpr char kChangelog[] = R"(# Changelog
Intro.

## Unreleased
- Not yet.

## 0.13.0 - 2026-11-02
### Added
- **Six players** on [one map](http://x.y/z), at
  last.
```
## 9.9 is no heading
```
## 0.12.0 - 2026-10-01
Paragraph one
goes on.
## 0.11.0
- Old.
)";

TEST(ReleaseNotes, HoldWhatIsNewSinceTheRunningVersion) {
    const std::string newest =
        "## 0.13.0 - 2026-11-02\n\n### Added\n- Six players on one map, at\n  last.\n## 9.9 is no heading";
    EXPECT_EQ(update_notes_from_changelog(kChangelog, "0.12.0", "v0.13.0", 8192), newest);
    EXPECT_EQ(update_notes_from_changelog(kChangelog, "0.11.0", "v0.13.0", 8192),
              newest + "\n\n## 0.12.0 - 2026-10-01\nParagraph one\ngoes on.");
    EXPECT_EQ(update_notes_from_changelog(kChangelog, "2.0", "0.12", 8192),
              "## 0.12.0 - 2026-10-01\nParagraph one\ngoes on.");
    EXPECT_EQ(update_notes_from_changelog(kChangelog, "0.12.0", "v0.14.0", 8192), "");
    EXPECT_EQ(update_changelog_newest_version(kChangelog), "0.13.0");
}

TEST(ReleaseNotes, KeepTheWordsAndDropTheMarks) {
    const std::pair<const char32_t*, const char*> cases[] = {
        {U"#### Fixed", "### Fixed"},
        {U"## 1.0", "### 1.0"},
        {U"> - *quoted*", "- quoted"},
        {U"***", ""},
        {U"a ~~b~~ ~c `d` 2\\*3 <br>e</b> 1 < 2", "a b ~c d 2*3 e 1 < 2"},
        {U"<https://x.y> ![shot](p.png) [open", "https://x.y shot [open"},
        {U"left\u202Eright\u200B\r", "leftright"},
    };
    for (const auto& [markdown, notes] : cases) EXPECT_EQ(update_markdown_to_notes(markdown, 4096, false), notes);
    EXPECT_EQ(update_markdown_to_notes(U"one\ntwo", 8, false), "one\ntwo");
    EXPECT_EQ(update_markdown_to_notes(U"one\ntwo", 7, false), "one\n\n…");
    EXPECT_EQ(update_notes_from_release(R"({"body":"## New\r\n- a"})", 4096), "### New\n- a");
}

TEST(ReleaseNotes, BecomeLinesToShow) {
    const char* text =
        "# Title\n## 1.0 - x\n### Added\n- **Six** `pads`, at\n  last.\n\nOne paragraph\ngoes on.\n- a*b\n";
    std::string lines;
    for (const NoteLine& line : update_parse_notes(text)) lines += std::to_string(line.kind) + line.text + "|";
    EXPECT_EQ(lines, "01.0 - x|1Added|2Six pads, at last.|3One paragraph goes on.|2a*b|");
}

TEST(Checksums, AreThoseOfExactlyThatFile) {
    const std::string sum(64, 'a'), upper(64, 'A'), odd(64, 'g');
    EXPECT_EQ(update_find_checksum(odd + "  x.zip.sig\n" + upper + "  x.zip\r\n" + odd + "  x.zip", "x.zip"), sum);
    for (const std::string& list :
         {sum + " *x.zip", sum + "  X.zip", sum + "  x.zip ", sum + "  ", odd + "  x.zip", sum})
        EXPECT_EQ(update_find_checksum(list, "x.zip"), "") << list;
}

}  // namespace
