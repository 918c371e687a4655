// What the units of a level have in common, large ones and placed ones: blocks ahead of them, collisions, and dying.
#pragma once
#include "battle/objects/sectors.h"
#include "battle/units/unit.h"

// A block of one cell that lies ahead, or 45 degrees to a side. Null: none that can be taken.
Ptr<Block> block_to_take(CpuState&, Ptr<Actor> unit);
// Throws the block ahead into the air. False: there is none.
bool toss_block_ahead(CpuState&, Ptr<Actor> unit);
// False: there is none.
bool destroy_block_ahead(CpuState&, Ptr<Actor> unit);
// A quarter turn to one side.
u16 step_aside(Ptr<Actor> unit, s16 speed, s32 turn);

// Where the unit stands free of a shape, in this direction from it.
GroundPoint place_beside(Ptr<Actor> unit, Ptr<CollisionShape> shape, u32 direction);
u32 direction_from(Ptr<CollisionShape> shape, Ptr<Actor> unit);
// Lands on an object, or bounces off a unit: true.
bool land_or_bounce(CpuState&, Ptr<Actor> unit, Ptr<WorldObject> object, s16 top);

// Cries, stops, and throws its block away.
void give_up(CpuState&, Ptr<Actor> unit);
// False: its kind has no dying motion.
bool start_dying_motion(Ptr<Actor> unit);
