// Marks on targets, their health, and gauges of what matters on a level.
#pragma once
#include "eng/match/player.h"
#include "eng/units/unit.h"

inline constexpr Ptr<Ram<u16>> marker_cluts{0x800BDD38};  // [2] of the two marker textures
inline constexpr Ptr<Ram<u16>> marker_pages{0x800BDD3C};  // [2] of the two marker textures
inline constexpr Ptr<Ram<u16>> marker_uvs{0x800BDD40};    // [2] of the two marker textures: v << 8, u

// Draws an upright gauge; the point is its lower left corner.
constexpr GameRoutine<void(Ptr<Ram<s16>> point, u32 slot, u32 fraction, u32 height, u32 colour)> eng_mapobj_quads_emit{
    0x80092900};
// Level 22: gauges of the base builder and its turrets, or of map objects 83.
constexpr GameRoutine<void(CpuState&)> eng_mapobjs_draw_a{0x80092CEC};
// Level 4: gauge of map object 74.
constexpr GameRoutine<void(CpuState&)> eng_mapobjs_draw_b{0x80092E90};
// Level 14: gauge of map object 80, then of the unit of kind 57.
constexpr GameRoutine<void(CpuState&)> eng_mapobjs_draw_c{0x80092F98};
// Level 30: gauge of map object 81.
constexpr GameRoutine<void(CpuState&)> eng_mapobjs_draw_d{0x800931A4};

// --- Marks on targets ------------------------------------------------------------------------------
// Finds the two textures of the target markers.
constexpr GameRoutine<void()> eng_hud_textures_lookup{0x8009D120};
// Marks a target. Kinds: 0 still, 1 turning ring, 2 what the view looks at.
constexpr GameRoutine<void(CpuState&, Ptr<TeamInfo> player, Ptr<WorldObject> target, u32 kind)> eng_marker_draw{
    0x8009D204};
// Shows how healthy the target is, for kinds that mend or break; null: searches one.
constexpr GameRoutine<void(CpuState&, Ptr<TeamInfo>, Ptr<Unit> unit, Ptr<WorldObject> target)> eng_health_bar_draw{
    0x8009E108};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text marker_texture_1{0x80051A18};  // texture of the marker at a target
inline constexpr Text marker_texture_2{0x80051A20};  // texture of the marker at what the view looks at
