#include "sys/pad_status.h"

#include "sys/bounded_text.h"
#include "sys/game_text.h"
#include "sys/pads.h"

namespace {

// Formats in the game's data, and words of its text.
constexpr Text kBegin{0x80039700}, kWord{0x80039708}, kComma{0x8003970C}, kEndOfList{0x80039710},
    kAskToGoOn{0x80039714}, kEnd{0x80039718}, kAllAreBack{0x8003971C};
constexpr u32 kRoom = 276;
enum GameText : u32 {
    kTitle = 119,
    kController = 120,
    kPort = 121,
    kIsMissing = 122,
    kAreMissing = 123,
    kGoOn = 124,
    kBack = 125
};

bool is_missing(u8 flags) { return !(flags & kPadPresent) && flags & (kPadRequired | kPadAssigned); }

void add_port(BoundedText& sentence, u32 pad) {
    const u32 port = pad / 4;
    if (*multitaps >> (4 + port) & 1) {
        sentence.add(char('1' + port));
        sentence.add('-');
        sentence.add(char('A' + pad % 4));
    } else {
        sentence.add(pad == 0 ? '1' : '2');
    }
}

// Whoever still has a pad can go on without the others, unless a required one is missing.
bool somebody_can_answer() {
    bool somebody = false;
    for (u32 pad = 0; pad < kPads; ++pad) {
        const u8 flags = pad_flags[pad];
        if (is_missing(flags) && flags & kPadRequired) return false;
        if (flags & kPadPresent && flags & (kPadRequired | kPadAssigned | kPadAwaited)) somebody = true;
    }
    return somebody;
}

}  // namespace

void pad_status_clear() {  // to centred text without words
    pad_status[0] = '_';
    pad_status[1] = 'C';
    pad_status[2] = 0;
}

bool sys_pad_status_text() {
    constexpr u8 kIsBack = kPadPresent | kPadAwaited;
    for (u32 pad = 0; pad < kPads; ++pad)
        if ((pad_flags[pad] & kIsBack) == kIsBack) pad_flags[pad] = kPadPresent | kPadAssigned;
    const bool can_answer = somebody_can_answer();

    BoundedText sentence(pad_status, kRoom);
    sentence.add_formatted(kBegin, game_text(kTitle));
    u32 missing = 0;
    for (u32 pad = 0; pad < kPads; ++pad) {
        if (!is_missing(pad_flags[pad])) continue;
        if (missing++ == 0) sentence.add_formatted(kWord, game_text(kController));
        else sentence.add_formatted(kComma);
        sentence.add_formatted(kWord, game_text(kPort));
        add_port(sentence, pad);
    }
    if (missing) {
        sentence.add_formatted(kEndOfList);
        sentence.add_formatted(game_text(missing == 1 ? kIsMissing : kAreMissing));
        sentence.add_formatted(can_answer ? kAskToGoOn : kEnd, game_text(kGoOn));
    } else if (can_answer) {
        sentence.add_formatted(kAllAreBack, game_text(kBack));
    }
    return can_answer;
}

static const TranslatedFunctions functions(kSys, {
    {0x80040F28, translated<sys_pad_status_text>},
});
