// Matrices, vectors and lights for the geometry coprocessor.
#pragma once
#include "sdk/drawing/geometry.h"

// Angles and place of a model's node, packed
struct PackedPose {
    Ram<u32> first;   // angles in 256ths of a turn; position x above
    Ram<u32> second;  // rest of x, then y and z, 13 bits each
};
static_assert(sizeof(PackedPose) == 8);

// The level's lights, as the GTE loads them
struct LightTable {
    ShortVector directions[3];  // of the three lights; only the first is used
    ShortVector background;     // red, green, blue
    ShortVector colours[3];     // rows red, green, blue; a column for each light
    ShortVector far_colour;     // red, green, blue
};
static_assert(sizeof(LightTable) == 48);

// of the scene; a darkened unit changes sun and background and puts them back
inline constexpr Ptr<LightTable> lights{0x800BC2B8};
// What light 0 and the background go back to
inline constexpr Ptr<Point> sun_colour{0x800B32DC};
inline constexpr Ptr<Point> sun_direction{0x800B32E4};
inline constexpr Ptr<ShortVector> background_light{0x800B32EC};  // red, green, blue

// Brings a vector to length 1.0, which is 4096.
void eng_vector_normalize(Ptr<ShortVector> vector);
// Turns about x, then y, then z.
void eng_matrix_turn_xyz(Ptr<ShortVector> angles, Ptr<RotationMatrix> out);
// Turns about z, then y, then x.
void eng_matrix_turn_zyx(Ptr<ShortVector> angles, Ptr<RotationMatrix> out);
// Turns about z, then x, then y.
void eng_matrix_turn_zxy(Ptr<ShortVector> angles, Ptr<RotationMatrix> out);
// Stretches along the object's own axes; 4096 is 1.0.
void eng_matrix_stretch(Ptr<RotationMatrix> matrix, Ptr<ShortVector> factors);
// The part of a vector across an axis.
void eng_vector_remove_component(Ptr<ShortVector> axis, Ptr<ShortVector> vector, Ptr<ShortVector> out);
// The matrix as seen through the one that the GTE holds.
void eng_matrix_seen_by_gte(Ptr<Transform> matrix, Ptr<Transform> out);
// The same, and the GTE's lights as seen from the matrix.
void eng_matrix_seen_by_gte_with_lights(Ptr<Transform> matrix, Ptr<Transform> out, Ptr<RotationMatrix> lights);

// One turn after another; the GTE keeps the second.
void matrix_multiply(Ptr<RotationMatrix> second, Ptr<RotationMatrix> first, Ptr<RotationMatrix> out);
Vector matrix_turn(Ptr<RotationMatrix> matrix, const Vector&);  // likewise

// A PackedPose as nodes have it: the angles negated, 12 bits each.
struct NodePose {
    Vector angles, position;
    explicit NodePose(const PackedPose&);
};
void set_node_rotation(RotationMatrix&, const NodePose&);  // about x, then y, then z

// --- Lights ----------------------------------------------------------------------------------------
// Sets one of the level's three lights.
void eng_light_set(u32 light, Ptr<ShortVector> direction, Ptr<ShortVector> colour);
// Hands the lights to the GTE.
void eng_light_load_gte();
