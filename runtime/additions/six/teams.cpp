#include "game_hooks.h"

void six_team_starts(Ptr<TeamStartTable>&, u16&) {}
u32 six_added_teams(u32 count) { return count; }
bool six_skips_added_team(u32) { return false; }
u32 six_counted_team(u32 team) { return team; }
Ptr<Ram<u16>> six_kills(u32, u32) { return {}; }
void six_clear_kills() {}
