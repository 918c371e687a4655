// Whether two shapes touch, and whether a point or the way between two points meets one.
#pragma once
#include "battle/shapes/collision_shape.h"

// Whether two shapes of any kind touch.
bool shapes_touch(CpuState&, Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether two spheres overlap.
bool eng_shape_test_spheres(Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether two upright cylinders overlap.
bool eng_shape_test_cylinders(Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether a box and a cylinder overlap, in either order.
bool eng_shape_test_box_cylinder(Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether two boxes overlap; for tilted ones their order matters.
bool eng_shape_test_boxes(Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether a cylinder and a sphere overlap, in either order.
bool eng_shape_test_cylinder_sphere(Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether a box and a sphere overlap, in either order.
bool eng_shape_test_box_sphere(Ptr<CollisionShape> a, Ptr<CollisionShape> b);

// --- Segments --------------------------------------------------------------------------------------
// Whether a box and a segment meet, and where it enters, if asked.
bool eng_shape_test_box_segment(Ptr<CollisionShape> a, Ptr<CollisionShape> b, Ptr<ShortVector> entry);
// Whether a cylinder and a segment meet.
bool eng_shape_test_cylinder_segment(CpuState&, Ptr<CollisionShape> a, Ptr<CollisionShape> b);
// Whether the way between two points meets a shape; where it enters a box.
bool eng_shape_hit_segment(CpuState&, Ptr<CollisionShape> shape, Ptr<ShortVector> start, Ptr<ShortVector> end,
                           Ptr<ShortVector> entry);

// --- Points ----------------------------------------------------------------------------------------
enum InsideAxes : u32 {
    kInsideX = 1,
    kInsideY = 2,
    kInsideZ = 4,
    kInsideOnGround = kInsideX | kInsideZ  // above, below or within
};
// Along which axes the point is inside.
u32 eng_shape_contains_point(Ptr<CollisionShape> first, Ptr<ShortVector> point, bool whole_chain);
// Whether a chain has a shape of this kind; its head counts only alone.
bool eng_shape_chain_has_kind(Ptr<CollisionShape> first, u32 kind);
