// Where the player is asked about the memory card: whether to load, to save, to format it.
#pragma once
#include "console/calls.h"

enum LoadResult : s32 { kNothingLoaded = 0, kSaveLoaded = 1, kPlayWithoutCard = 2 };
LoadResult sys_card_ask_to_load(CpuState&);  // the card's manager goes on running until sys_card_finish

void sys_card_save_all(CpuState&);     // from the menus: everything
void sys_card_save_player(CpuState&);  // from the ROT screen: the current player

bool sys_card_watch(CpuState&);  // once a frame while a question is shown. True: the card has been changed
