// The words of the game's menus and messages, by number. They come from a text file on the disc, a line each.
#pragma once
#include "console/calls.h"

void sys_game_text_load(CpuState&);  // into the heap, where they stay

inline constexpr Ptr<Ram<Ptr<Ram<Text>>>> game_text_table{0x80046B14};
inline Text game_text(u32 number) { return (*game_text_table)[number]; }
