// The loops of the game's screens. Each runs the loaded program file frame by frame until that gives a result, a
// ScreenResult, which says where the game goes next.
#pragma once
#include "console/calls.h"

enum ScreenResult : u32 {
    kScreenGoesOn = 0,
    kGoToBattle = 1,
    kGoToDemo = 2,  // the menus were left alone; a demo ends with it too
    kBattleIsLost = 3,
    kBattleIsWon = 5,
    kBattleIsWonWithMovie = 7,  // that follows it
    kGameIsLeft = 9,
    kGameStartsAgain = 10,
    kGoToMissionScreen = 12,
    kGoToMenus = 13,
    kGoToMovie = 14,  // and back to the mission screen
    kMenusStartOver = 15
};
u32 sys_menu_loop(CpuState&);
u32 sys_battle_loop(CpuState&);
u32 sys_rot_loop(CpuState&);

u32 sys_pad_presence_check(CpuState&);  // 1

// --- A match, step by step -----------------------------------------------------------------------
// The engine has a routine for each state, and changes the state itself.

enum MatchState : u32 { kMatchBegins = 0, kMatchRuns, kMatchIsHeld, kMatchEnds };
void match_enter(MatchState);
u32 match_step(CpuState&);  // 0: it goes on
