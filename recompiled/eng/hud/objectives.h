// The scenery that a level's triggers watch: what players have to reach, and whose it is.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/teams/team.h"
#include "game/areas/trigger_actions.h"
#include "game/areas/triggers.h"

enum ObjectiveKind : s32 { kObjectiveTargets = 5, kObjectiveAreas = 6 };  // kinds of triggers

// Those that are still there: draw(scenery).
template <class Draw>
void for_each_objective(CpuState& cpu, s32 kind, Draw draw) {
    const StackLocal<Ram<u32>> cursor(cpu);
    for (Ptr<Trigger> trigger = game_obj236_first_of(cursor, kind); trigger;
         trigger = game_obj236_next_of(cursor, kind)) {
        if (!trigger->scenery_count) continue;
        if (const Ptr<Scenery> scenery = game_obj236_word_at(trigger, 0)) draw(scenery);
    }
}

// The side in whose colour it is shown.
inline u32 objective_side(Ptr<Scenery> scenery, s32 kind) {
    constexpr u16 kNobody = 9;
    constexpr u32 kNeutral = 3;
    if (kind == kObjectiveAreas) return u16(scenery->colour) < kNobody ? u16(scenery->colour) : kNeutral;
    if (scenery->pitch) return kNeutral;
    return scenery->flags & kSceneryIsWrecked ? teams[0].side : teams[1].side;
}
