// What stands where in a new level, and whether it can be played there.
#pragma once
#include "levels/builder/design.h"
#include "levels/builder/donor.h"
#include "levels/builder/walls.h"

constexpr s32 to_grid(s32 position, s32 size) { return (position + kGroundEdge) / size; }

struct PlacedObject {
    ModelChoice model;
    Place place;
    s16 turn;
};
struct FlatArea {
    Place middle;
    s32 reach;  // to each side
};
struct FordZone {
    u32 crate_zone;
    s32 row, column;  // in the design
};

struct LevelPlan {
    std::vector<PlacedObject> objects;
    std::vector<Place> bases, focus_points;       // units go to these, and cameras look at them
    std::array<std::vector<u16>, 3> crate_zones;  // half-cells
    std::vector<FordZone> ford_zones;             // which belong to them as well, where the ford is flat
    std::vector<FlatArea> flat_areas;             // for all of that to stand on
};
LevelPlan plan_level(const DesignMap& map, const DonorLevel& donor, const ModelGroups& groups);
void plan_ford_zones(LevelPlan& plan, const Heights& heights);

// Fail: it cannot be played.
void check_flat_areas(const LevelPlan& plan, const Heights& heights);
void check_crate_zones(const LevelPlan& plan, const ZoneMap& zones);
void check_crates_in_reach(const LevelPlan& plan, const ZoneMap& reached);
void check_rim(const ZoneMap& zones, const std::vector<HalfCell>& bases);
