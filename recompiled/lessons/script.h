// The script of a lesson: its words, the conditions that it waits for, and what its commands do.
#pragma once
#include "battle/units/unit.h"

// Whether two words begin alike, in any letter case. Length below 1: whole words.
bool tuto_word_match(Text a, Text b, s32 length);
// Reads the script's next word and the numbers behind it.
void tuto_script_next(CpuState&);
// Goes on behind a label of this lesson; stays if there is none.
void tuto_script_goto(CpuState&, Text label);

constexpr s32 kWholeWord = -1;  // for tuto_word_match
const char* lesson_word();      // the last one
bool lesson_begins_here();      // with the last word
bool script_is_over();          // there was no word any more
// Whether there is what the last word names by a number. The log tells what is not.
bool script_names(s16 number, u32 count, const char* what);

// --- Conditions and commands -----------------------------------------------------------------------
// Whether what the script asks for is so. False for unknown names.
bool tuto_condition(CpuState&, Text name, Ptr<Unit> unit);

enum ScriptOutcome { kLessonGoesOn, kLessonHoldsBattle, kLessonIsOver };
// Does what the script says, until it has to wait.
ScriptOutcome lesson_read_on(CpuState&);
