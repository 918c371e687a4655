// A text over the whole screen, with or without choices.
#pragma once
#include "sys/text_drawing.h"

inline constexpr Ptr<Ram<Ptr<FontHandle>>> message_font{0x80042F44};
inline constexpr Ptr<Ram<Text>> message_heading{0x80042F48};  // a player's name, or null
inline constexpr Ptr<Ram<Text>> message_name{0x80042EC0};     // what "%s" in a message means

// Opens on the suggested choice. Gives the one that is made, 0 without any. -1: the memory card was changed, when that
// is watched.
s32 sys_message_menu(CpuState&, Text message, Ptr<Ram<Text>> choices, s32 count, bool ignores_card, s32 suggested);
