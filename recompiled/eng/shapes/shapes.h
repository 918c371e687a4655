// Makes shapes, also from the marked parts of a model, and measures them.
#pragma once
#include "eng/objects/world_object.h"

// The level's further shapes, taken and given back at the top
struct ShapeStack {
    Ram<u32> capacity;  // 290; the allocator should compare with it
    Ram<u32> unused;
    CollisionShape shapes[290];  // after the set-up only those in use and one more
};
static_assert(sizeof(ShapeStack) == 18568);

inline constexpr Ptr<Ram<u32>> shapes_in_use{0x800BD9D0};  // of the shape stack
// its first shape, 8 bytes behind the heap block's start
inline constexpr Ptr<Ram<Ptr<CollisionShape>>> shape_stack{0x800BD9D4};

// Makes a shape: a sphere of radius 0.
constexpr GameRoutine<Ptr<CollisionShape>(Ptr<CollisionShape> shape)> eng_shape_construct{0x8007A618};
// Destroys a shape; flag 1 gives it back to the stack.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, u32 flags)> eng_shape_destruct{0x8007A648};
// Memory from the bottom of the heap, 0 when there is no room.
constexpr GameRoutine<u32(u32 size)> eng_heap_new{0x8007A670};
// Sets the centre.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, Ptr<Point> centre)> eng_shape_set_position{0x8007E960};
// Sets the centre's offset from the owner.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, Ptr<Point> offset)> eng_shape_set_end{0x8007E978};
// Radius; of a box half its longer side on the ground, of others 1.
constexpr GameRoutine<u16(Ptr<CollisionShape> shape)> eng_shape_radius{0x8007EE94};
// Gives the level its stack of 290 shapes.
constexpr GameRoutine<void()> eng_shape_stack_create{0x8007EEEC};
// Takes the next shape of the stack; the last one again when it is empty.
constexpr GameRoutine<Ptr<CollisionShape>()> eng_shape_alloc{0x8007EF74};
// Shrinks the stack to the shapes in use and one more.
constexpr GameRoutine<void()> eng_shape_stack_trim{0x8007EF98};
// Gives the topmost shape back; others stay.
constexpr GameRoutine<void(Ptr<CollisionShape> shape)> eng_shape_free{0x8007EFD4};
// Cuts the object's chain behind its own shape.
constexpr GameRoutine<void(Ptr<WorldObject> object)> eng_object_shape_reset{0x8007F64C};

// --- Measures --------------------------------------------------------------------------------------
// Brings a vector to length 4096 by way of its angles.
constexpr GameRoutine<void(u32, Ptr<ShortVector> vector, Ptr<ShortVector> out)> eng_vector_unit_by_angles{0x8007A810};
// How far a shape reaches from its centre in a direction on the ground.
constexpr GameRoutine<u16(Ptr<CollisionShape> shape, s16 heading)> eng_shape_extent_toward{0x8007E990};
// Sets the three edges of a box.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, Ptr<Ram<u16>> edges)> eng_shape_set_box_size{0x8007EBD0};
// Makes a shape of kind 2 the segment between two points.
constexpr GameRoutine<void(Ptr<CollisionShape> shape, Ptr<Point> start, Ptr<Point> end)> eng_shape_make_segment{
    0x8007EC60};

// --- From models -----------------------------------------------------------------------------------
// Whether the name's 32 bytes have the pattern in them, searched without going back.
constexpr GameRoutine<bool(Text pattern, Text name)> eng_name_contains{0x8007F004};
// Builds an object's shapes from the marked faces of its model. False: none.
constexpr GameRoutine<bool(Ptr<WorldObject> object, u32 part)> eng_shape_chain_build{0x8007F054};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text box_mark{0x800511EC};       // in the name of a model face that is a collision box
inline constexpr Text cylinder_mark{0x800511F4};  // as box_mark, for an upright cylinder
inline constexpr Text sphere_mark{0x800511FC};    // as box_mark, for a sphere
