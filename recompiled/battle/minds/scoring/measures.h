// What the leaves of the scoring tree measure: small functions that each look at one thing which matters to a mind.
#pragma once
#include "battle/minds/scoring/trees.h"
#include "battle/objects/motion.h"
#include "battle/shapes/vectors.h"
#include "battle/units/unit.h"

#include <algorithm>
#include <optional>

using Measured = std::optional<s32>;  // none: the score is 0, whatever the curve says

// The handler of a leaf, whose curve rates what is measured: {0x800C780C, rated<game_score_ammunition>}
template <auto measure>
s32 rate(CpuState& cpu, Ptr<ScoringNode> curve, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    Measured value;
    if constexpr (requires { measure(cpu, mind); }) value = measure(cpu, mind);
    else value = measure(mind);
    return value ? game_curve_lookup(curve, *value) : 0;
}
template <auto measure>
constexpr HostFunction rated = translated<rate<measure>>;

// --- Distances: squared, on the ground ---------------------------------------------------------------

// From where a unit stands, or from the side ahead of its body.
inline s32 distance_to(Ptr<Actor> unit, Ptr<WorldObject> object) {
    return s32(ground_distance_squared(unit->position, object->position));
}
inline s32 distance_ahead(Ptr<Actor> unit, Ptr<WorldObject> object) {
    const CollisionShape& shape = unit->shape;
    const bool has_front = shape.kind == kShapeCylinder || shape.kind == kShapeBox;
    return s32(ground_distance_squared(has_front ? shape.front : shape.centre, object->position));
}

constexpr s32 kLongAgo = 0x7FFFFFFF;  // and never

// --- In hundredths -----------------------------------------------------------------------------------

inline s32 camouflage_percent(Ptr<HoldingObject> object) {
    return (object->camouflage * 100 << 12) / kCamouflageFull >> 12;
}
// Where -100 degrees are 0 and 50 are 100.
inline s32 warmth_percent(Ptr<WorldObject> object) {
    constexpr s32 kCold = in_64ths(-100), kHot = in_64ths(50);
    const s32 temperature = object->temperature;
    return temperature < kCold ? 0 : temperature < kHot ? (temperature - kCold) * 100 / (kHot - kCold) : 100;
}
// How far it has cooled down from the level's temperature to where it freezes. The game counts 64 for each percent.
inline s32 frozen_percent_64ths(Ptr<WorldObject> object) {
    const s32 below = std::max<s32>(object->temperature, in_64ths(-100)) - in_64ths(*level_temperature);
    return below < 0 ? s32(u32(*frost_factor) * 100 * u32(below)) >> 12 : 0;
}
