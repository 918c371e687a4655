// Makes shapes, also from the marked parts of a model, and measures them.
#pragma once
#include "battle/objects/world_object.h"
#include "levels/game_tables.h"

// The level's further shapes, taken and given back at the top
struct ShapeStack {
    Ram<u32> capacity;  // after the set-up those in use and one more
    Ram<u32> unused;
    CollisionShape shapes[kMostShapes];  // as many as the capacity says
};
static_assert(sizeof(ShapeStack) == 18568);

inline constexpr Ptr<Ram<u32>> shapes_in_use{0x800BD9D0};  // of the shape stack
// its first shape, 8 bytes behind the heap block's start
inline constexpr Ptr<Ram<Ptr<CollisionShape>>> shape_stack{0x800BD9D4};

// Makes a shape: a sphere of radius 0.
Ptr<CollisionShape> eng_shape_construct(Ptr<CollisionShape> shape);
// Destroys a shape; flag 1 gives it back to the stack.
void eng_shape_destruct(Ptr<CollisionShape> shape, u32 flags);
// Sets the centre.
void eng_shape_set_centre(Ptr<CollisionShape> shape, Ptr<Point> centre);
// Sets the centre's offset from the owner.
void eng_shape_set_offset(Ptr<CollisionShape> shape, Ptr<Point> offset);
// Radius; of a box half its longer side on the ground, of others 1.
u16 eng_shape_radius(Ptr<CollisionShape> shape);
// From its highest point to its lowest; of a segment and of none at height 0.
struct ShapeExtent {
    s16 top, bottom;
};
ShapeExtent shape_extent(const CollisionShape& shape);
// Gives the level its stack of 290 shapes.
void eng_shape_stack_create(CpuState&);
// Takes the next shape of the stack; the last one again when it is empty.
Ptr<CollisionShape> eng_shape_alloc();
// Shrinks the stack to the shapes in use and one more.
void eng_shape_stack_trim();
// Gives the topmost shape back; others stay.
void eng_shape_free(Ptr<CollisionShape> shape);
// Cuts the object's chain behind its own shape.
void eng_object_shape_reset(Ptr<WorldObject> object);

// --- Measures --------------------------------------------------------------------------------------
// Brings a vector to length 4096 by way of its angles.
void eng_vector_unit(u32, Ptr<ShortVector> vector, Ptr<ShortVector> out);
Vector unit_vector(const Vector&);  // the same for C++
// How far a shape reaches from its centre in a direction on the ground.
u16 eng_shape_extent_toward(Ptr<CollisionShape> shape, s16 heading);
// Sets the three edges of a box.
void eng_shape_set_box_size(Ptr<CollisionShape> shape, Ptr<Ram<u16>> edges);
void shape_set_edges(Ptr<CollisionShape> shape, u16 x, u16 y, u16 z);  // the same for C++
// Makes a shape of kind 2 the segment between two points.
void eng_shape_make_segment(Ptr<CollisionShape> shape, Ptr<Point> start, Ptr<Point> end);

// --- From models -----------------------------------------------------------------------------------
// Whether the name's 32 bytes have the pattern in them, searched without going back.
bool eng_name_contains(Text pattern, Text name);
// Builds an object's shapes from the marked faces of its model. False: none.
bool eng_shape_chain_build(Ptr<WorldObject> object, u32 part);
