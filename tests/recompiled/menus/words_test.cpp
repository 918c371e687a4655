#include "game_disc/files/files.h"
#include "sys/fonts.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

std::vector<std::string> lines_of(const FileBytes& file) {
    std::istringstream text(std::string(file.begin(), file.end()));
    std::vector<std::string> lines;
    for (std::string line; std::getline(text, line);) lines.push_back(line);
    return lines;
}

// Icons aside.
std::string letters_without(const FileBytes& font, const std::string& text) {
    std::string missing;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '_' || text[i] == '\\') ++i;
        else if (!font[u8(text[i])]) missing += text[i];
    }
    return missing;
}

TEST(Words, EveryTextHasItsNumberAndItsLetters) {
    GameFiles files;
    add_fonts(files);
    add_texts(files);
    const std::vector<std::string> lines = lines_of(files[9]);
    ASSERT_EQ(lines.size(), 281u);  // the game counts them: a lost one moves all others
    for (std::size_t i = 0; i < lines.size(); ++i) {
        EXPECT_FALSE(lines[i].empty() || lines[i][0] == '#') << i;
        for (const u32 font : {396, 398, 400}) EXPECT_EQ(letters_without(files[font], lines[i]), "") << i;
        // The card's questions go through a formatter, which has a player's name.
        const std::size_t place = lines[i].find('%');
        EXPECT_EQ(place != std::string::npos, i == 42) << i;
    }
    EXPECT_EQ(lines[42].substr(lines[42].find('%'), 2), "%s");
}

TEST(Words, TheMenusKnowTheirFontsByTheHeightOfCapitals) {
    GameFiles files;
    add_fonts(files);
    for (const auto& [font, height] : {std::pair(396, 8), {398, 12}, {400, 16}}) {
        const FileBytes& file = files[u32(font)];
        const u8* a = &file[256 + 8u * file['A']];
        EXPECT_EQ(a[3], height);
        EXPECT_EQ(a[5], 0);  // it stands at the line's top
        EXPECT_EQ(file['='], 0);
    }
}

}  // namespace
