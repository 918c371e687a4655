// Whether two shapes touch, and whether a point or the way between two points meets one.
#pragma once
#include "eng/shapes/collision_shape.h"

// Whether two spheres overlap.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_spheres{0x8007A698};
// Whether two upright cylinders overlap.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_circles{0x8007A73C};
// Whether a box and a cylinder overlap, in either order.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_box_cylinder{0x8007BA2C};
// Whether two boxes overlap; for tilted ones their order matters.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_boxes{0x8007C0D0};
// Whether a cylinder and a sphere overlap, in either order.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_cylinder_sphere{0x8007D228};
// Whether a box and a sphere overlap, in either order.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_box_sphere{0x8007D47C};

// --- Segments --------------------------------------------------------------------------------------
// Whether a sphere and a segment meet, in either order.
constexpr GameRoutine<bool(CpuState&, Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_circle_segment{
    0x8007AB34};
// Whether a box and a segment meet, and where it enters, if asked.
constexpr GameRoutine<bool(Ptr<CollisionShape> a, Ptr<CollisionShape> b, Ptr<ShortVector> entry)>
    eng_shape_test_box_segment{0x8007AD84};
// Whether a cylinder and a segment meet.
constexpr GameRoutine<bool(CpuState&, Ptr<CollisionShape> a, Ptr<CollisionShape> b)> eng_shape_test_cylinder_segment{
    0x8007D724};
// Whether the way between two points meets a shape; where it enters a box.
constexpr GameRoutine<bool(CpuState&, Ptr<CollisionShape> shape, Ptr<ShortVector> start, Ptr<ShortVector> end,
                           Ptr<ShortVector> entry)>
    eng_shape_hit_segment{0x8007E84C};

// --- Points ----------------------------------------------------------------------------------------
// Along which axes the point is inside: bits 1, 2, 4 for x, y, z.
constexpr GameRoutine<u32(Ptr<CollisionShape> first, Ptr<ShortVector> point, bool whole_chain)>
    eng_shape_contains_point{0x8007E318};
// Along which axes a point is inside a box; tilted boxes hold none.
constexpr GameRoutine<u32(Ptr<CollisionShape> shape, Ptr<ShortVector> point)> eng_shape_box_contains_point{0x8007E41C};
// Along which axes a point is inside a sphere, each tested alone.
constexpr GameRoutine<u32(Ptr<CollisionShape> shape, Ptr<ShortVector> point)> eng_shape_sphere_contains_point{
    0x8007E62C};
// Along which axes a point is inside an upright cylinder.
constexpr GameRoutine<u32(Ptr<CollisionShape> shape, Ptr<ShortVector> point)> eng_shape_cylinder_contains_point{
    0x8007E6B4};
// Whether a chain has a shape of this kind; its head counts only alone.
constexpr GameRoutine<bool(Ptr<CollisionShape> first, u32 kind)> eng_chain_contains{0x8007EB90};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> cylinder_axis{0x800511E4};
