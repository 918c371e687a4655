// Strings and characters. A string ends with a 0. A null pointer is an empty string, or nothing to write to.
#pragma once
#include "console/calls.h"

u32 sdk_strlen(Text);
s32 sdk_strcmp(Text, Text);  // the difference of the first characters that differ; null comes first
s32 sdk_strncmp(Text, Text, s32 limit);

// They return their destination, or null when there was nothing to do.
Text sdk_strcpy(Text to, Text from);
Text sdk_strncpy(Text to, Text from, s32 size);  // fills all of it; a text of that length gets no 0
Text sdk_strcat(Text to, Text from);

s32 sdk_tolower(u8 character);

// "-12", "0x1F", "0b101" and octal "017", after white space. Each '-' changes the sign.
s32 sdk_atoi(Text);

// The game's table of characters.
enum CharacterClass : u8 {
    kUpperCase = 0x01,
    kLowerCase = 0x02,
    kDigit = 0x04,
    kWhiteSpace = 0x08,
    kPrinting = 0x97  // takes a column
};
inline bool character_is(u8 character, u8 classes) { return Ptr<Ram<u8>>{0x800344A9}[character] & classes; }
