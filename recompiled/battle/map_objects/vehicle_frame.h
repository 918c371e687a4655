// A vehicle's frame, and how it lies on its contact points.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/shapes/vectors.h"

// A vehicle's frame. False: it has exploded and is to be deleted.
bool game_vehicle_update(CpuState&, Ptr<Vehicle> vehicle);
// Dust and splashes under fast points.
constexpr GameRoutine<void(CpuState&, Ptr<Vehicle> vehicle)> game_vehicle_ground_effects{0x800F86AC};

// A turn about the upright axis: what lies ahead of it then lies in this heading.
void set_heading(RotationMatrix& matrix, s32 heading);
// What lies to its right, below it and ahead of it: the matrix's columns.
void set_axes(RotationMatrix& matrix, const Vector& right, const Vector& down, const Vector& ahead);
inline Vector right_of(const RotationMatrix& matrix) {
    const auto& rows = matrix.rows;
    return {rows[0].x, rows[1].x, rows[2].x};
}
inline Vector down_of(const RotationMatrix& matrix) {
    const auto& rows = matrix.rows;
    return {rows[0].y, rows[1].y, rows[2].y};
}
inline Vector ahead_of(const RotationMatrix& matrix) {
    const auto& rows = matrix.rows;
    return {rows[0].z, rows[1].z, rows[2].z};
}
