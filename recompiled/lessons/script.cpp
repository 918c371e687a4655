/*
 * Reads a lesson's script word by word. tuto_script_next takes a word and its numbers from
 * next_character on, puts them into the shared lesson and moves next_character behind them; an
 * empty word means that the script is over. tuto_script_goto repeats this from the lesson's start
 * until it meets a label. Questions about the last word hold only until the next read overwrites
 * it.
 */
#include "lessons/script.h"

#include "host/log.h"
#include "lessons/lesson.h"
#include "lessons/words.h"
#include "sdk/text.h"
#include "sys/files.h"

// --- Words -------------------------------------------------------------------------------------------

static bool is_upper_case(u8 letter) { return letter >= 'A' && letter <= 'Z'; }
static bool is_lower_case(u8 letter) { return letter >= 'a' && letter <= 'z'; }
static u8 in_upper_case(u8 letter) { return is_lower_case(letter) ? u8(letter - 32) : letter; }

bool tuto_word_match(Text a, Text b, s32 length) {
    // A length of -1 does not count down to 0 within a word, so both words must end together. BOAT
    // and boa match with length 3, but not with -1.
    for (;; a = a + 1, b = b + 1) {
        if (in_upper_case(*a) != in_upper_case(*b)) return false;
        if (!*a || --length == 0) return true;
    }
}

const char* lesson_word() { return reinterpret_cast<const char*>(FIELD(lesson, word).get()); }
bool lesson_begins_here() { return tuto_word_match(FIELD(lesson, word), section_word, kWholeWord); }
bool script_is_over() { return !lesson->word[0]; }
bool script_names(s16 number, u32 count, const char* what) {
    // As u16 a negative number becomes a large one, -1 for instance 65535, so one test covers both
    // ends.
    if (u16(number) < count) return true;
    log_once(std::string("lesson ") + what, "lesson: %s names %s %d of %u\n", lesson_word(), what, number, count);
    return false;
}

// --- Reading -----------------------------------------------------------------------------------------

namespace {

struct Script {
    u32 at;
    const u32 end;

    // A step can carry at past end, so equality would not do. From there on letter gives 0, which
    // stops the word and number loops.
    bool is_over() const { return at >= end; }
    u8 letter() const { return is_over() ? u8(0) : +*Text{at}; }
    bool is_in_word() const {
        const u8 here = letter();
        return is_upper_case(here) || is_lower_case(here) || here == '_' || here == '>' || here == ':';
    }
    bool is_in_number() const { return (letter() >= '0' && letter() <= '9') || letter() == '-'; }

    // Comments go to the line's end.
    void skip_to_word() {
        for (; !is_over() && !is_in_word(); ++at)
            if (letter() == ';')
                while (!is_over() && letter() != '\n') ++at;
    }
    // A '-' may stand anywhere in it.
    s16 read_number() {
        // 1-2 gives -12. Values wrap at 16 bits, so 40000 comes out as -25536.
        u16 value = 0;
        bool is_negative = false;
        for (; is_in_number(); ++at) {
            if (letter() == '-') is_negative = true;
            else value = u16(value * 10 + letter() - '0');
        }
        return s16(is_negative ? -value : value);
    }
};

}  // namespace

void tuto_script_next(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kMostLetters = sizeof lesson->word - 1, kMostNumbers = std::extent_v<decltype(Lesson::numbers)>;
    const u32 start = lesson->next_character.get().address;
    Script script{start, lesson_script->get().address + sys_file_entry_size(kScriptFile)};
    script.skip_to_word();
    u32 letters = 0;
    // Letters beyond the 79th are passed over, so the rest of a long word is not taken for the
    // next one.
    for (; script.is_in_word(); ++script.at)
        if (letters < kMostLetters) lesson->word[letters++] = script.letter();
    lesson->word[letters] = 0;

    // One letter may stand before the first number, and between two.
    u32 numbers = 0;
    if (!script.is_in_number()) ++script.at;
    // read_number stops on the letter behind the number and the loop steps over it, so 5,7 gives
    // two numbers. With two letters in between, the 7 is left and skip_to_word passes over it.
    // Numbers beyond the eighth are read and dropped.
    for (; script.is_in_number(); ++script.at) {
        const s16 number = script.read_number();
        if (numbers < kMostNumbers) lesson->numbers[numbers++] = number;
    }
    lesson->number_count = numbers;
    lesson->next_character = Text{script.at};
    cpu_block(script.at - start);
}

void tuto_script_goto(CpuState& cpu, Text label) {
    cpu_enter(cpu);
    const StackLocal<Ram<u8>[sizeof lesson->word]> copy(cpu);  // the label lies in the word that is read now
    const Text wanted{Ptr<Ram<u8>[sizeof lesson->word]>(copy).address};
    sdk_strncpy(wanted, label, sizeof lesson->word - 1);
    const Text before = lesson->next_character;
    // Begins behind this lesson's own header, so the header that ends the search is the next one.
    lesson->next_character = lesson->section;
    do {
        cpu_turn(cpu);
        tuto_script_next(cpu);
        const Text word = FIELD(lesson, word);
        if (*word == ':' && tuto_word_match(word + 1, wanted, kWholeWord)) return;
    } while (!lesson_begins_here() && !script_is_over());
    const char* const name = reinterpret_cast<const char*>(wanted.get());
    log_once(std::string("lesson label ") + name, "lesson: there is no label :%s in lesson %u\n", name,
             +*chosen_lesson);
    // Only the place goes back; word and numbers still hold what the search read last.
    lesson->next_character = before;
}

static const TranslatedFunctions functions(kTuto, {
    {0x8011867C, translated<tuto_word_match>},
    {0x801188C4, translated<tuto_script_next>},
    {0x80118C60, translated<tuto_script_goto>},
});
