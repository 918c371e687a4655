// The bar on a loading screen. Once it moves, every vertical blank draws it, whatever the game is loading then.
//
//     sys_loading_bar_setup();
//     *loading_bar_moves = 1;
//     sys_loading_bar_step(20);  // after each piece of work
//     sys_loading_bar_stop();
#pragma once
#include "console/calls.h"

constexpr s32 kLoadingBarLength = 224;  // in pixels
inline constexpr Ptr<Ram<u32>> loading_bar_moves{0x80042EB4};

void sys_loading_bar_setup();  // into the current frame, which must stay the current one
void sys_loading_bar_step(s32 pixels);
void sys_loading_bar_stop();

void sys_loading_bar_draw(CpuState&);
