// Vectors and matrices, and the geometry coprocessor that works on them. 4096 is 1.0, and a full turn.
#pragma once
#include "console/calls.h"

struct ShortVector {
    Ram<s16> x, y, z;
};
struct RotationMatrix {
    ShortVector rows[3];
    Ram<s16> unused;
};
static_assert(sizeof(RotationMatrix) == 20);

struct Vector {
    s32 x, y, z;
};

void sdk_gte_init(CpuState&);
void sdk_gte_set_rot_matrix(Ptr<RotationMatrix>);

// They turn a matrix from the left.
void sdk_rot_matrix_y(s32 angle, Ptr<RotationMatrix>);
void sdk_rot_matrix_z(s32 angle, Ptr<RotationMatrix>);

// They bring a vector to length 1.0 and give the square of the one it had.
u32 sdk_vector_normal_core(Vector&);
u32 sdk_vector_normal_s(Ptr<ShortVector> from, Ptr<ShortVector> to);

// Three axes at right angles: the second along b, the third at right angles to a and b.
struct VectorPair {
    ShortVector a, b;
};
void sdk_basis_from_vectors(Ptr<VectorPair>, Ptr<RotationMatrix>);
