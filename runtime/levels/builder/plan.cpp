/*
 * Turns the design map into a list of what stands where, then tests whether the finished ground
 * suits it. plan_level needs no heights; it notes the areas that must be flat and the fords whose
 * cells are still open. Once there are heights, plan_ford_zones fills those in, and it has to run
 * before the crate zones are checked. The checks change nothing and throw Fail with a message that
 * names the place or the zone.
 */
#include "levels/builder/plan.h"

#include "levels/builder/arithmetic.h"

#include <algorithm>
#include <set>

namespace {

// A design square is 2 x 2 cells, 1024 units wide. Column 0 has its middle at 0 + 512 - 16384 =
// -15872, which is also a corner shared by its four cells.
constexpr Place square_middle(s32 row, s32 column) {
    constexpr s32 kSquareSize = 2 * kCellSize;
    return {column * kSquareSize + kCellSize - kGroundEdge, row * kSquareSize + kCellSize - kGroundEdge};
}
// Numbered row by row like ZoneMap, so the checks can use it as an index into zones.all.
constexpr u16 half_cell(s32 row, s32 column) { return u16(row * kHalfCells + column); }

// Copies the donor's compound for the same quarter of the map, moved so that its offsets count
// from the new base. Each part gets flat ground of its own, since it may stand further out than
// the area around the base reaches.
void place_base(LevelPlan& plan, Place base, const DonorLevel& donor) {
    const std::vector<CompoundPart>& compound = donor.compounds[quarter_of(base.x, base.z)];
    if (compound.empty()) throw Fail("the donor has no base in that quarter");
    plan.bases.push_back(base);
    for (const CompoundPart& part : compound) {
        const Place place{base.x + part.dx, base.z + part.dz};
        plan.objects.push_back({{part.model, part.type}, place, part.turn});
        plan.flat_areas.push_back({place, 1024});
    }
    plan.flat_areas.push_back({base, 1024});
}

// The models must not be empty; plan_level checks that first. The place is a copy, so moving it
// leaves the square's middle as it was for the caller.
void place_model(LevelPlan& plan, Place place, const std::vector<ModelChoice>& models, BuilderRandom& random) {
    // The draws come in a fixed order: model, x, z, turn. Another draw, or another order, changes
    // the objects placed afterwards.
    const ModelChoice model = models[builder_randbelow(random, models.size())];
    place.x += s32(builder_randrange_step(random, -256, 257, 64));
    place.z += s32(builder_randrange_step(random, -256, 257, 64));
    plan.objects.push_back({model, place, s16(builder_randrange_step(random, 0, 4096, 256))});
}

void place_crate_zone(LevelPlan& plan, u32 zone, s32 row, s32 column) {
    // A design square is four half-cells each way: row 2, column 3 gives z from 8 to 11 and x from
    // 12 to 15.
    for (s32 z = 4 * row; z < 4 * row + 4; ++z)
        for (s32 x = 4 * column; x < 4 * column + 4; ++x) plan.crate_zones[zone].push_back(half_cell(z, x));
    // A reach of 768 takes in the nine corners of the square's four cells, which lie 512 from the
    // middle at most.
    plan.flat_areas.push_back({square_middle(row, column), 768});
}

}  // namespace

LevelPlan plan_level(const DesignMap& map, const DonorLevel& donor, const ModelGroups& groups) {
    LevelPlan plan;
    // The seed is fixed, so the same map, donor and groups give the same plan.
    BuilderRandom random = builder_random_seed(4);
    for (s32 row = 0; row < kDesignSide; ++row)
        for (s32 column = 0; column < kDesignSide; ++column) {
            const char sign = map.at(row, column);
            const Place middle = square_middle(row, column);
            // Models are placed apart from the switch below, so a sign can have a group and a
            // special meaning at once.
            if (const std::string_view group = builder_legend(sign)->models; !group.empty()) {
                const auto models = groups.find(group);
                if (models == groups.end() || models->second.empty())
                    throw Fail("no models for group " + std::string(group));
                place_model(plan, middle, models->second, random);
            }
            switch (sign) {
                case 'B': place_base(plan, middle, donor); break;
                case 'g':
                    plan.focus_points.push_back(middle);
                    plan.flat_areas.push_back({middle, 768});
                    break;
                case 'x':
                case 'y':
                // The letters x, y and z become zones 0, 1 and 2.
                case 'z': place_crate_zone(plan, sign - 'x', row, column); break;
                case 'Y':
                // Counted from 'X', so Y and Z join the same zones as y and z, 1 and 2. They are
                // only noted here, because which cells are flat depends on heights that the plan
                // does not have yet.
                case 'Z': plan.ford_zones.push_back({u32(sign - 'X'), row, column}); break;
            }
        }
    if (plan.bases.size() != 4) throw Fail("need 4 B on the map (one in the quarter)");
    return plan;
}

// To be called once for a plan: the fords stay in the list, and a second call would add their
// half-cells again.
void plan_ford_zones(LevelPlan& plan, const Heights& heights) {
    for (const auto& [zone, row, column] : plan.ford_zones) {
        std::vector<u16>& cells = plan.crate_zones[zone];
        // The zone may hold half-cells from elsewhere, so its size before this ford shows whether
        // the ford itself added any.
        const std::size_t before = cells.size();
        for (s32 z = 4 * row; z < 4 * row + 4; ++z)
            for (s32 x = 4 * column; x < 4 * column + 4; ++x)
                if (cell_slope(heights, z / 2, x / 2) == 0) cells.push_back(half_cell(z, x));
        if (cells.size() == before)
            throw Fail(std::string("crate zone ") + char('X' + zone) + " on a ford has no flat bed");
    }
}

// --- Can it be played? --------------------------------------------------------------------------------

namespace {

// Collects the different heights of the corners within reach and wants exactly one. Around a
// middle that is itself a corner, a reach of 768 covers 3 x 3 corners and one of 1024 covers 5 x
// 5. An area without any corner fails as well.
void check_flat(const FlatArea& area, const Heights& heights) {
    std::set<s32> found;
    for (s32 row = 0; row < kGroundVertices; ++row)
        for (s32 column = 0; column < kGroundVertices; ++column) {
            const s32 dx = column * kCellSize - kGroundEdge - area.middle.x;
            const s32 dz = row * kCellSize - kGroundEdge - area.middle.z;
            // The larger of the two distances counts, so the area is a square, its border
            // included.
            if (std::max(std::abs(dx), std::abs(dz)) <= area.reach) found.insert(heights.at(row, column));
        }
    if (found.size() == 1) return;
    std::string message =
        "not flat near " + std::to_string(area.middle.x) + "," + std::to_string(area.middle.z) + ": heights";
    for (const s32 height : found) message += " " + std::to_string(height);
    throw Fail(message);
}

std::string crate_zone_name(u32 zone) { return std::string("crate zone ") + char('x' + zone); }

}  // namespace

void check_flat_areas(const LevelPlan& plan, const Heights& heights) {
    for (const FlatArea& area : plan.flat_areas) check_flat(area, heights);
}

void check_crate_zones(const LevelPlan& plan, const ZoneMap& zones) {
    for (u32 i = 0; i < plan.crate_zones.size(); ++i) {
        const std::vector<u16>& cells = plan.crate_zones[i];
        if (cells.empty()) throw Fail(crate_zone_name(i) + " has no cells");
        // Anything but open ground fails, not just the two kinds in the message.
        if (std::any_of(cells.begin(), cells.end(), [&](u16 cell) { return zones.all[cell] != kOpenGround; }))
            throw Fail(crate_zone_name(i) + " on no-go or water");
    }
}

void check_crates_in_reach(const LevelPlan& plan, const ZoneMap& reached) {
    for (u32 i = 0; i < plan.crate_zones.size(); ++i)
        for (const u16 cell : plan.crate_zones[i])
            if (!reached.all[cell]) throw Fail(crate_zone_name(i) + " cannot be reached");
}

// Units may wade to the edge of the map, but not walk there. Here they slip through between two corners as well.
void check_rim(const ZoneMap& zones, const std::vector<HalfCell>& bases) {
    // The flood goes to all eight neighbours, where builder_reach_map takes four, so it can cover
    // more ground. The bases are marked without a test and must lie on the map.
    constexpr s32 kRim = 4;
    constexpr u32 kMostListed = 6;
    ZoneMap reached;
    std::vector<HalfCell> open = bases;
    for (const HalfCell base : bases) reached.at(base.row, base.column) = 1;
    while (!open.empty()) {
        const HalfCell here = open.back();
        open.pop_back();
        for (s32 row = here.row - 1; row <= here.row + 1; ++row)
            for (s32 column = here.column - 1; column <= here.column + 1; ++column) {
                if (!zones.has(row, column) || zones.at(row, column) & kNoGo || reached.at(row, column)) continue;
                // Marked when pushed, not when popped, so that no half-cell enters the list twice.
                reached.at(row, column) = 1;
                open.push_back({row, column});
            }
    }
    u32 count = 0;
    std::string list;
    for (s32 row = 0; row < kHalfCells; ++row)
        for (s32 column = 0; column < kHalfCells; ++column) {
            // The distance to the nearest side: half-cells 0 to 3 from it are rim, 4 is not.
            const bool rim = std::min({row, column, kHalfCells - 1 - row, kHalfCells - 1 - column}) < kRim;
            if (!rim || !reached.at(row, column) || zones.at(row, column) == kWater) continue;
            // The counter goes on past six, but only the first six are listed.
            if (count++ < kMostListed) list += " (" + std::to_string(column) + ", " + std::to_string(row) + ")";
        }
    if (count) throw Fail("units can reach the rim at half-cells (x, z)" + list);
}
