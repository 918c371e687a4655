#include "additions/other_language.h"

#include "graphics/hooks.h"
#include "tests/recompiled/match/match_game.h"

#include <cstdlib>

namespace {

using Lines = std::vector<std::string>;

TEST(OtherLanguage, PairsWhatIsDrawnTogether) {
    const Lines english = {"_CLeave the battle", "Player %d of 4", "_x Go on", "Yes",  "Points\\nin all",
                           "One _t two",         "Write %s?",      "Player",   "Same", "%d"};
    const Lines other = {"_CLascia la battaglia",
                         "Giocatore %2d di 4",
                         "_x Continua",
                         "",
                         "Punti\\nin tutto",
                         "Uno",
                         "Scrivi?",
                         "Giocatore",
                         "Same",
                         "n. %d"};
    const LanguageTable table = language_table(english, other);
    const struct {
        const char *english, *shown;
    } cases[] = {{"Leavethebattle", "Lascia la battaglia"},
                 {"LEAVETHEBATTLE", "Lascia la battaglia"},
                 {"Player3of4", "Giocatore 3 di 4"},
                 {"Playerof4", nullptr},
                 {"PLAYERAnnof4", "Giocatore Ann di 4"},
                 {"Goon", "Continua"},
                 {"inall", "in tutto"},
                 {"Yes", nullptr},
                 {"One", nullptr},
                 {"WriteBob?", nullptr},
                 {"Same", nullptr},
                 {"17", nullptr}};
    for (const auto& test : cases) {
        const std::optional<std::string> shown = table.find(test.english);
        EXPECT_EQ(shown.value_or("English"), test.shown ? test.shown : "English") << test.english;
    }
    EXPECT_TRUE(language_table(english, Lines(3)).texts.empty()) << "another edition's lines";
}

// Some discs keep their texts in three languages.
GameFiles texts_in_three_languages() {
    GameFiles files;
    for (u32 language = 0; language < 3; ++language) {
        std::string text = "# What players read\r\n\r\n" + std::string(language ? "Avanti" : "Go on") + "\r\n";
        for (int line = 1; line < 281; ++line) text += "Line " + std::to_string(line) + "\n";
        files[13 + language] = {text.begin(), text.end()};
    }
    return files;
}

struct OtherLanguageOfDisc : PlayedGame {
    OtherLanguageOfDisc() : PlayedGame(texts_in_three_languages()) { setenv("VG_LANG_SHOWN", "1", 1); }
    ~OtherLanguageOfDisc() override { unsetenv("VG_LANG_SHOWN"); }
};

TEST_F(OtherLanguageOfDisc, IsShownWhenAskedFor) {
    EXPECT_EQ(lang_text_for("Goon"), "Avanti");
    EXPECT_EQ(lang_text_for("Line7"), std::nullopt);
    unsetenv("VG_LANG_SHOWN");
    EXPECT_EQ(lang_text_for("Goon"), std::nullopt);
}

}  // namespace
