#include "game_hooks.h"

void six_set_session_players(int) {}
void six_player_positions() {}
void six_set_player_counts() {}
void six_assign_pads() {}
void six_set_team_count() {}
