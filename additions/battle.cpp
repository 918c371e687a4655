#include "additions/battle.h"

#include "battle/match/match.h"
#include "battle/match/outcome_rules.h"
#include "console/images.h"
#include "sys/loops.h"
#include "sys/match_settings.h"

static bool is_over() { return *match_is_decided && !match_settings->is_tutorial; }  // lessons begin as decided

bool battle_runs() {
    return cpu_is_translated() && *match_state == kMatchRuns && match_settings->humans && !is_over() &&
           cpu_image_is_loaded(kGame);
}

Ptr<MatchPlayer> player_of_pad(u32 pad) {
    for (u32 i = 0; i < match_settings->humans; ++i)
        if (first_player()[i].pad == pad) return first_player() + i;
    return {};
}
