// Moves an object's shapes with it, turned by its angles.
#pragma once
#include "eng/objects/world_object.h"

// Folds a cube's angles to a quarter turn.
constexpr GameRoutine<void(u32, Ptr<CollisionShape> shape)> eng_shape_cube_fold_angles{0x8007E168};
// Folds a box's angles to half a turn, or swaps its edges.
constexpr GameRoutine<void(u32, Ptr<CollisionShape> shape)> eng_shape_box_fold_angles{0x8007E1A8};
// Folds an upright cylinder's angles.
constexpr GameRoutine<void(u32, Ptr<CollisionShape> shape)> eng_shape_cylinder_fold_angles{0x8007E2D4};
// Puts the front point on the side ahead.
constexpr GameRoutine<void(Ptr<CollisionShape> shape)> eng_shape_set_front_point{0x8007EA78};
// Sets the angles of any shape and folds them by its symmetry.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, Ptr<ShortVector> angles)> eng_shape_prepare_box{0x8007ED84};
// Moves all shapes of an object to where it is now.
constexpr GameRoutine<void(Ptr<WorldObject> object)> eng_object_update_shape{0x8007F654};
// Moves an object's shapes to it, turned by other angles than its own.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object, Ptr<ShortVector> angles)> eng_object_update_shape_angles{
    0x8007F748};
