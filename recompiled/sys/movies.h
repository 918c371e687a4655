// Movies. Their player is a code image of its own, which has to be loaded.
#pragma once
#include "console/calls.h"

// They return 1 when the movies are over. Any button but directions and shoulders ends one early.
u32 sys_play_intro(CpuState&);
u32 sys_play_opening_movie(CpuState&);
u32 sys_play_player_movie(CpuState&);  // where the current player's story is, if anywhere
u32 sys_play_movie(CpuState&, u32 movie);
