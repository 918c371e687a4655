// A text in the game's memory that is put together from formats and words of the game's files, and from names. None of
// these need be as long as they should: it ends where its room does.
#pragma once
#include "sdk/text.h"

#include <algorithm>

class BoundedText {
    const Text text_;
    const u32 room_;
    u32 length_ = 0;

public:
    BoundedText(Text text, u32 room) : text_(text), room_(room) { text_[0] = 0; }

    void add(char letter) {
        if (length_ + 1 >= room_) return;
        text_[length_++] = u8(letter);
        text_[length_] = 0;
    }
    void add(Text words, u32 most) {
        for (u32 i = 0; words && i < most && words[i]; ++i) add(char(words[i]));
    }
    void add_formatted(Text format, Text word = {}, u32 longest = ~0u) {  // the word stands for each "%s"
        for (u32 i = 0; i < room_ && format[i]; ++i) {
            if (format[i] != '%') {
                add(char(format[i]));
                continue;
            }
            do ++i;
            while (character_is(format[i], kDigit) || format[i] == '-' || format[i] == '.');
            if (!format[i]) return;
            if (format[i] == 's') add(word, std::min(longest, room_));
            else add(char(format[i]));
        }
    }
};
