// Places what stands on a level's map, and what cameras look at.
#pragma once
#include "battle/objects/scenery.h"
#include "battle/units/unit.h"

// [4] random points of section 4 that cameras look at; only the first is used
inline constexpr Ptr<Ram<u16>> focus_picks{0x800B3310};

// Creates the level's map objects; each joins the nearest base's team.
void eng_level_map_objects_create(CpuState&);
// A point beside the object, at this angle from its heading. Its y is 0.
void eng_object_point_beside(Ptr<WorldObject> object, Ptr<ShortVector> out, s16 angle);
// The middle of the half-cell ahead of the object, in its base when near.
void eng_object_cell_ahead(Ptr<WorldObject> object, Ptr<ShortVector> out);
// The nearest level object; gives its squared distance, 0xffffffff for none. Limit 0: none.
u32 eng_scenery_nearest(Ptr<Ram<Ptr<Scenery>>> found, Ptr<ShortVector> position, u32 least, u32 limit);

// --- What cameras look at --------------------------------------------------------------------------
// Draws four random points that cameras look at; the first is used.
void eng_level_pick_focus_points();
// The one that is used. Null: the level has none.
Ptr<Point> level_focus_point();
// Puts a unit and the first team's newest start unit face to face.
void eng_focus_scene_start(CpuState&, Ptr<PlacedUnit> unit);
