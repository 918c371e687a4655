// Marks on targets, their health, and gauges of what matters on a level.
#pragma once
#include "eng/match/player.h"
#include "eng/units/unit.h"

// Draws an upright gauge; the point is its lower left corner.
void eng_mapobj_quads_emit(Ptr<Ram<s16>> point, u32 slot, u32 fraction, u32 height, u32 colour);
// Level 22: gauges of the base builder and its turrets, or of map objects 83.
void eng_mapobjs_draw_a(CpuState&);
// Level 4: gauge of map object 74.
void eng_mapobjs_draw_b(CpuState&);
// Level 14: gauge of map object 80, then of the unit of kind 57.
void eng_mapobjs_draw_c(CpuState&);
// Level 30: gauge of map object 81.
void eng_mapobjs_draw_d(CpuState&);

// --- Marks on targets ------------------------------------------------------------------------------
// Finds the two textures of the target markers.
void eng_hud_textures_lookup();
// Marks a target. Kinds: 0 still, 1 turning ring, 2 what the view looks at.
void eng_marker_draw(CpuState&, Ptr<TeamInfo> player, Ptr<WorldObject> target, u32 kind);
// Shows how healthy the target is, for kinds that mend or break; null: searches one.
void eng_health_bar_draw(CpuState&, Ptr<TeamInfo>, Ptr<Unit> unit, Ptr<WorldObject> target);
