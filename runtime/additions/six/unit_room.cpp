#include "game_hooks.h"

u32 six_unit_quota(Ptr<Team>, u32 wanted) { return wanted; }
bool six_has_room(u32) { return true; }
bool six_refuses_unit() { return false; }
bool six_refuses_placed_unit() { return false; }
void six_log_no_unit_place() {}
bool six_battle_goes_on(CpuState&, Ptr<OutcomeRule>) { return false; }
