// How a lesson's script is read: words, numbers, labels, and texts that end too early.
#include "lessons/script.h"

#include "battle/match/match.h"
#include "lessons/lesson.h"
#include "sys/loops.h"
#include "tests/recompiled/game_fixture.h"

namespace {

struct LessonScript : GameFixture {
    LessonScript() { disc_data_lay(kTuto); }

    // As file 4 of the disc
    void open(std::string_view letters) {
        constexpr Text kPlace{0x80200000};
        constexpr u32 kSizeOfFile = 0x80043B60 + 4 * 8 + 4;
        text(kPlace.address, std::string(letters) + " BEHIND 9");
        words(kSizeOfFile, {u32(letters.size())});
        *lesson_script = kPlace;
        lesson->next_character = lesson->section = kPlace;
    }
    std::string next() {
        tuto_script_next(cpu);
        std::string read = lesson_word();
        for (u32 i = 0; i < lesson->number_count; ++i) read += " " + std::to_string(lesson->numbers[i]);
        return read;
    }
    std::vector<std::string> all_of(std::string_view letters) {
        open(letters);
        std::vector<std::string> read;
        while (read.size() < 20 && (read.empty() || !script_is_over())) read.push_back(next());
        read.pop_back();
        return read;
    }
};

using Words = std::vector<std::string>;

TEST_F(LessonScript, HasNumbersBehindItsWords) {
    const struct {
        const char* text;
        Words words;
    } kCases[] = {
        {"A12 B 12 C  12 D", {"A 12", "B 12", "C", "D"}},
        {"A 3,-4 B 3 4 C 3,,4 D", {"A 3 -4", "B 3 4", "C 3", "D"}},
        {"A 5-3 B 70000", {"A -53", "B 4464"}},
        {"A\n; B 1\n ;C\nD:x>y_z 1;2\n3", {"A", "D:x>y_z 1 2 3"}},
        {"A ;B\n C", {"A", "C"}},
        {"A;B\n C", {"A", "B", "C"}},
        {"A 1 2 3 4 5 6 7 8 9 10 B", {"A 1 2 3 4 5 6 7 8", "B"}},
        {"", {}},
        {"A ; without an end", {"A"}},
    };
    for (const auto& [text, words] : kCases) EXPECT_EQ(all_of(text), words) << text;
    const std::string long_word(200, 'W');
    EXPECT_EQ(all_of(long_word + " 7"), Words{long_word.substr(0, 79) + " 7"});
}

TEST_F(LessonScript, LeavesOlderNumbersBehindNewOnes) {
    open("A 1 2 3 B 7");
    next();
    next();
    EXPECT_EQ(lesson->numbers[0], 7);
    EXPECT_EQ(lesson->numbers[1], 2);
}

TEST_F(LessonScript, ComparesWordsInAnyCase) {
    const auto match = [](const char* a, const char* b, s32 length) {
        text(0x80300000, a);
        text(0x80300100, b);
        return tuto_word_match({0x80300000}, {0x80300100}, length);
    };
    EXPECT_TRUE(match("Wait_a", "wAIT", 4));
    EXPECT_FALSE(match("Wait_a", "wAIT", kWholeWord));
    EXPECT_FALSE(match("Wait", "WAIT_A", 0));
    EXPECT_TRUE(match("If", "IF", 9));
    EXPECT_FALSE(match("[", "{", kWholeWord)) << "no letters";
}

TEST_F(LessonScript, FindsLabelsOfItsLesson) {
    open("ONE GOTO>There 5 :here TWO :THERE 6 THREE lesson 1 :far FOUR");
    next();
    next();
    tuto_script_goto(cpu, FIELD(lesson, word) + 5);
    EXPECT_EQ(next(), "THREE");
    text(0x80300000, "far");
    tuto_script_goto(cpu, {0x80300000});
    EXPECT_EQ(next(), "lesson 1") << "it goes on where it was";

    open("ONE :two");
    next();
    tuto_script_goto(cpu, {0x80300000});
    EXPECT_EQ(next(), ":two") << "and so does a script that no other lesson ends";
}

TEST_F(LessonScript, NeverHangsTheGame) {
    const auto read_on = [&](std::string_view letters) {
        *match_state = kMatchRuns;
        open(letters);
        next();
        const ScriptOutcome outcome = lesson_read_on(cpu);
        EXPECT_EQ(*match_state == kMatchEnds, outcome == kLessonIsOver) << letters;
        return outcome;
    };
    EXPECT_EQ(read_on(":on GOTO>on lesson 1 A"), kLessonGoesOn);
    EXPECT_EQ(read_on("NONSENSE 3 LESSON 1 A"), kLessonGoesOn);
    EXPECT_EQ(lesson_read_on(cpu), kLessonIsOver);
    EXPECT_EQ(read_on("GOTO>nowhere"), kLessonIsOver);
    EXPECT_EQ(read_on(""), kLessonIsOver);
}

}  // namespace
