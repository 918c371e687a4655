// Matrices, vectors and lights for the geometry coprocessor.
#pragma once
#include "main/geometry.h"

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

// Brings a vector to length 1.0, which is 4096.
constexpr GameRoutine<void(Ptr<ShortVector> vector)> eng_vector_normalize{0x800792A0};
// Turns about x, then y, then z.
constexpr GameRoutine<void(Ptr<ShortVector> angles, Ptr<RotationMatrix> out)> eng_rot_matrix_from_angles_b{0x800AE990};
// Turns about z, then y, then x.
constexpr GameRoutine<void(Ptr<ShortVector> angles, Ptr<RotationMatrix> out)> eng_rot_matrix_from_angles{0x800AEB0C};
// Turns about z, then x, then y.
constexpr GameRoutine<void(Ptr<ShortVector> angles, Ptr<RotationMatrix> out)> eng_rot_matrix_from_angles_c{0x800AEC9C};
// Stretches along the object's own axes; 4096 is 1.0.
constexpr GameRoutine<void(Ptr<RotationMatrix> matrix, Ptr<ShortVector> factors)> eng_matrix_scale_columns{0x800AEE18};
// The part of a vector across an axis.
constexpr GameRoutine<void(Ptr<ShortVector> axis, Ptr<ShortVector> vector, Ptr<ShortVector> out)>
    eng_vector_remove_component{0x800AEEE0};
// The matrix as seen through the one that the GTE holds.
constexpr GameRoutine<void(Ptr<Transform> matrix, Ptr<Transform> out)> eng_gte_transform_matrix{0x800AEF6C};
// The same.
constexpr GameRoutine<void(Ptr<Transform> matrix, Ptr<Transform> out)> eng_matrix_compose{0x800AF06C};
// The same, and the GTE's lights as seen from the matrix.
constexpr GameRoutine<void(Ptr<Transform> matrix, Ptr<Transform> out, Ptr<RotationMatrix> lights)>
    eng_matrix_mul_lightreg{0x800AF148};
// Unpacks a PackedPose.
constexpr GameRoutine<void(u32 first, u32 second, Ptr<Point> angles, Ptr<Point> position)> eng_unpack_vectors{
    0x800AF284};

// --- Lights ----------------------------------------------------------------------------------------
// Sets one of the level's three lights.
constexpr GameRoutine<void(u32 light, Ptr<ShortVector> direction, Ptr<ShortVector> colour)> eng_light_set{0x800AF568};
// Hands the lights to the GTE.
constexpr GameRoutine<void()> eng_light_load_gte{0x800AF5C0};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> sun_colour{0x800B32DC};           // colour of light 0
inline constexpr Ptr<Point> sun_direction{0x800B32E4};        // direction of light 0
inline constexpr Ptr<Ram<u16>> background_light{0x800B32EC};  // [3] red, green, blue
