// Places what stands on a level's map, and what cameras look at.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"

// [4] random points of section 4 that cameras look at; only the first is used
inline constexpr Ptr<Ram<u16>> focus_picks{0x800B3310};

// Drops one of ten spare level objects from the sky; colour -1 counts as 0.
constexpr GameRoutine<void(CpuState&, s32 colour, Ptr<ShortVector> position)> eng_level_object_drop{0x800A56B0};
// Creates the level's map objects; each joins the nearest base's team.
constexpr GameRoutine<void(CpuState&)> eng_level_mapobjs_create{0x800A628C};
// A point beside the object, at this angle from its heading. Its y is 0.
constexpr GameRoutine<void(Ptr<WorldObject> object, Ptr<ShortVector> out, s16 angle)> eng_object_nudge_point{
    0x800A9348};
// The middle of the half-cell ahead of the object, in its base when near.
constexpr GameRoutine<void(Ptr<WorldObject> object, Ptr<ShortVector> out)> eng_object_contact_point{0x800A951C};
// The nearest level object; gives its squared distance, 0xffffffff for none. Limit 0: none.
constexpr GameRoutine<u32(Ptr<Ram<Ptr<Scenery>>> found, Ptr<ShortVector> position, u32 least, u32 limit)>
    eng_level_object_nearest{0x800A982C};

// --- What cameras look at --------------------------------------------------------------------------
// Draws four random points that cameras look at; the first is used.
constexpr GameRoutine<void()> eng_level_pick_focus_points{0x8006F274};
// Puts a unit and the first team's newest start unit face to face.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_focus_scene_start{0x8006FD78};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> focus_offset{0x80050F3C};  // half the way between the two in the focus scene
