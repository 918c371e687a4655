// Marks on targets, their health, and gauges of what matters on a level.
#pragma once
#include "battle/match/player.h"
#include "battle/units/unit.h"

// Draws an upright gauge; the point is its lower left corner.
void eng_gauge_draw(Ptr<Ram<s16>> point, u32 slot, u32 fraction, u32 height, u32 colour);
// Level 22: gauges of the base builder and its turrets, or of map objects 83.
void eng_gauges_of_builder_draw(CpuState&);
// Level 4: gauge of map object 74.
void eng_gauge_of_bomber_draw(CpuState&);
// Level 14: gauge of map object 80, then of the unit of kind 57.
void eng_gauge_of_pulling_tank_draw(CpuState&);
// Level 30: gauge of map object 81.
void eng_gauge_of_giant_draw(CpuState&);

// --- Marks on targets ------------------------------------------------------------------------------
// Finds the two textures of the target markers.
void eng_target_textures_find();
// Marks a target. Kinds: 0 still, 1 turning ring, 2 what the view looks at.
void eng_target_mark_draw(CpuState&, Ptr<MatchPlayer> player, Ptr<WorldObject> target, u32 kind);
// Shows how healthy the target is, for kinds that mend or break; null: searches one.
void eng_target_health_draw(CpuState&, Ptr<MatchPlayer>, Ptr<Unit> unit, Ptr<WorldObject> target);
