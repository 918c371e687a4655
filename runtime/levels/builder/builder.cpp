#include "levels/builder/builder.h"

#include "levels/builder/arithmetic.h"
#include "levels/builder/cells.h"
#include "levels/builder/fields.h"
#include "levels/builder/tunnels.h"
#include "levels/builder/walls.h"

#include <algorithm>
#include <set>

namespace {

constexpr s32 kSquareSize = 2 * kCellSize;  // of a character of the design
constexpr s32 kFlatHeight = 256;            // where landing pads lie
constexpr s32 kCliff = 1024;                // a cell this steep stops every unit

struct Place {
    s32 x, z;
};
struct FlatArea {
    Place middle;
    s32 reach;  // to each side
};
struct PlacedObject {
    ModelChoice model;
    Place place;
    s16 turn;
};
struct FordZone {
    u32 zone;
    s32 row, column;  // in the design
};

struct Plan {  // what stands where
    std::vector<PlacedObject> objects;
    std::vector<FlatArea> flat_areas;
    std::vector<Place> bases, goals;
    std::array<std::vector<u16>, 3> crate_zones;  // half-cells
    std::vector<FordZone> ford_zones;
};

constexpr Place square_middle(s32 row, s32 column) {
    return {column * kSquareSize + kCellSize - kGroundEdge, row * kSquareSize + kCellSize - kGroundEdge};
}
constexpr s32 to_grid(s32 position, s32 size) { return (position + kGroundEdge) / size; }
constexpr u16 half_cell(s32 row, s32 column) { return u16(row * kHalfCells + column); }

// --- Placing things -----------------------------------------------------------------------------------

void place_base(Plan& plan, Place base, const DonorLevel& donor) {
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

void place_model(Plan& plan, Place place, const std::vector<ModelChoice>& models, BuilderRandom& random) {
    const ModelChoice model = models[builder_randbelow(random, models.size())];
    place.x += s32(builder_randrange_step(random, -256, 257, 64));
    place.z += s32(builder_randrange_step(random, -256, 257, 64));
    plan.objects.push_back({model, place, s16(builder_randrange_step(random, 0, 4096, 256))});
}

void place_crate_zone(Plan& plan, u32 zone, s32 row, s32 column) {
    for (s32 z = 4 * row; z < 4 * row + 4; ++z)
        for (s32 x = 4 * column; x < 4 * column + 4; ++x) plan.crate_zones[zone].push_back(half_cell(z, x));
    plan.flat_areas.push_back({square_middle(row, column), 768});
}

Plan place_everything(const DesignMap& map, const DonorLevel& donor, const ModelGroups& groups) {
    Plan plan;
    BuilderRandom random = builder_random_seed(4);
    for (s32 row = 0; row < kDesignSide; ++row)
        for (s32 column = 0; column < kDesignSide; ++column) {
            const char sign = map.at(row, column);
            const Place middle = square_middle(row, column);
            if (const std::string_view group = builder_legend(sign)->models; !group.empty()) {
                const auto models = groups.find(group);
                if (models == groups.end() || models->second.empty())
                    throw Fail("no models for group " + std::string(group));
                place_model(plan, middle, models->second, random);
            }
            switch (sign) {
                case 'B':
                    place_base(plan, middle, donor);
                    break;
                case 'g':
                    plan.goals.push_back(middle);
                    plan.flat_areas.push_back({middle, 768});
                    break;
                case 'x':
                case 'y':
                case 'z':
                    place_crate_zone(plan, sign - 'x', row, column);
                    break;
                case 'Y':
                case 'Z':
                    plan.ford_zones.push_back({u32(sign - 'X'), row, column});
                    break;
            }
        }
    if (plan.bases.size() != 4) throw Fail("need 4 B on the map (one in the quarter)");
    return plan;
}

// --- The ground ---------------------------------------------------------------------------------------

std::array<s32, 4> cell_corners(const Heights& heights, s32 row, s32 column) {
    return {heights.at(row, column), heights.at(row, column + 1), heights.at(row + 1, column),
            heights.at(row + 1, column + 1)};
}

s32 cell_slope(const Heights& heights, s32 row, s32 column) {
    const std::array<s32, 4> corners = cell_corners(heights, row, column);
    const auto [highest, lowest] = std::minmax_element(corners.begin(), corners.end());
    return *lowest - *highest;
}

void add_ford_zones(Plan& plan, const Heights& heights) {  // crates drop on the flat bed alone
    for (const auto& [zone, row, column] : plan.ford_zones) {
        std::vector<u16>& cells = plan.crate_zones[zone];
        const std::size_t before = cells.size();
        for (s32 z = 4 * row; z < 4 * row + 4; ++z)
            for (s32 x = 4 * column; x < 4 * column + 4; ++x)
                if (cell_slope(heights, z / 2, x / 2) == 0) cells.push_back(half_cell(z, x));
        if (cells.size() == before)
            throw Fail(std::string("crate zone ") + char('X' + zone) + " on a ford has no flat bed");
    }
}

void check_flat(const FlatArea& area, const Heights& heights) {
    std::set<s32> found;
    for (s32 row = 0; row < kGroundVertices; ++row)
        for (s32 column = 0; column < kGroundVertices; ++column) {
            const s32 dx = column * kCellSize - kGroundEdge - area.middle.x;
            const s32 dz = row * kCellSize - kGroundEdge - area.middle.z;
            if (std::max(std::abs(dx), std::abs(dz)) <= area.reach) found.insert(heights.at(row, column));
        }
    if (found.size() == 1) return;
    std::string message =
        "not flat near " + std::to_string(area.middle.x) + "," + std::to_string(area.middle.z) + ": heights";
    for (const s32 height : found) message += " " + std::to_string(height);
    throw Fail(message);
}

// The cells of the landing pads, taken from the donor's base in the same quarter.
std::map<std::pair<s32, s32>, PndCell> landing_pads(const std::vector<Place>& bases, const DonorLevel& donor) {
    std::map<std::pair<s32, s32>, PndCell> pads;
    for (const Place base : bases) {
        const auto same_side = [](s32 cell, s32 position) { return (cell < kGroundCells / 2) == (position <= 0); };
        s32 first_row = kGroundCells, first_column = kGroundCells;
        for (const auto& [place, cell] : donor.pad_cells)
            if (same_side(place.first, base.z) && same_side(place.second, base.x)) {
                first_row = std::min(first_row, place.first);
                first_column = std::min(first_column, place.second);
            }
        const s32 row = to_grid(base.z + kCellSize / 2, kCellSize) - 1,
                  column = to_grid(base.x + kCellSize / 2, kCellSize) - 1;
        for (const s32 i : {0, 1})
            for (const s32 j : {0, 1})
                if (const auto pad = donor.pad_cells.find({first_row + i, first_column + j});
                    pad != donor.pad_cells.end())
                    pads[{row + i, column + j}] = pad->second;
    }
    return pads;
}

Grid<PndCell, kGroundCells> choose_cells(const DesignMap& map, const Heights& heights, const std::vector<Place>& bases,
                                         const DonorLevel& donor) {
    const auto pads = landing_pads(bases, donor);
    CellChooser chooser(donor);
    Grid<PndCell, kGroundCells> cells;
    for_each_cell([&](s32 row, s32 column) {
        const LegendSign& sign = sign_at_cell(map, row, column);
        const bool flat = cell_slope(heights, row, column) == 0;
        const u32 variant = 13 * row + 7 * column;
        const auto pad = pads.find({row, column});
        cells.at(row, column) = pad != pads.end() && flat && heights.at(row, column) == kFlatHeight ? pad->second
                                : !sign.kinds.empty() && flat ? chooser.flat_cell(sign, variant)
                                                              : chooser.shape_cell(cell_corners(heights, row, column),
                                                                                   sign.land == Land::water, variant);
    });
    return cells;
}

ZoneMap make_zones(const DesignMap& map, const Heights& heights) {
    ZoneMap zones;
    for_each_cell([&](s32 row, s32 column) {
        const Zone zone = cell_slope(heights, row, column) >= kCliff           ? kNoGo
                          : sign_at_cell(map, row, column).land == Land::water ? kWater
                                                                               : kOpenGround;
        for (const s32 z : {2 * row, 2 * row + 1})
            for (const s32 x : {2 * column, 2 * column + 1}) zones.at(z, x) = zone;
    });
    return zones;
}

// --- Can it be played? --------------------------------------------------------------------------------

std::string crate_zone_name(u32 zone) { return std::string("crate zone ") + char('x' + zone); }

void check_crate_zones(const Plan& plan, const ZoneMap& zones) {
    for (u32 i = 0; i < plan.crate_zones.size(); ++i) {
        const std::vector<u16>& cells = plan.crate_zones[i];
        if (cells.empty()) throw Fail(crate_zone_name(i) + " has no cells");
        if (std::any_of(cells.begin(), cells.end(), [&](u16 cell) { return zones.all[cell] != kOpenGround; }))
            throw Fail(crate_zone_name(i) + " on no-go or water");
    }
}

void check_crates_in_reach(const Plan& plan, const ZoneMap& reached) {
    for (u32 i = 0; i < plan.crate_zones.size(); ++i)
        for (const u16 cell : plan.crate_zones[i])
            if (!reached.all[cell]) throw Fail(crate_zone_name(i) + " cannot be reached");
}

// Units may wade to the edge of the map, but not walk there. Here they slip through between two corners as well.
void check_rim(const ZoneMap& zones, const std::vector<HalfCell>& bases) {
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
                reached.at(row, column) = 1;
                open.push_back({row, column});
            }
    }
    u32 count = 0;
    std::string list;
    for (s32 row = 0; row < kHalfCells; ++row)
        for (s32 column = 0; column < kHalfCells; ++column) {
            const bool rim = std::min({row, column, kHalfCells - 1 - row, kHalfCells - 1 - column}) < kRim;
            if (!rim || !reached.at(row, column) || zones.at(row, column) == kWater) continue;
            if (count++ < kMostListed) list += " (" + std::to_string(column) + ", " + std::to_string(row) + ")";
        }
    if (count) throw Fail("units can reach the rim at half-cells (x, z)" + list);
}

// --- The files ----------------------------------------------------------------------------------------

PndObject to_record(const PlacedObject& object, const Heights& heights) {
    const auto [x, z] = object.place;
    const s64 row = builder_div_round(z + kGroundEdge, kCellSize),
              column = builder_div_round(x + kGroundEdge, kCellSize);
    if (!Heights::has(s32(row), s32(column))) throw Fail("an object is off the map");
    PndObject record{};
    record.model = builder_field<s16>(object.model.model);
    record.x = builder_field<s16>(builder_floor_div(x + kGroundEdge, 64));
    record.y = builder_field<s16>(builder_floor_div(-heights.at(s32(row), s32(column)), kHeightStep));
    record.z = builder_field<s16>(builder_floor_div(kGroundEdge - z, 64));
    record.type = object.model.type;
    record.turn_y = object.turn;
    return record;
}

// Cells move as the donor's of the same look do, but for those in still water.
std::vector<PndAnim> moving_cells(const LevelGround& ground, const DesignMap& map, const DonorLevel& donor) {
    std::vector<PndAnim> anims;
    for_each_cell([&](s32 row, s32 column) {
        const char sign = map.at(row / 2, column / 2);
        const auto known = donor.anims.find(ground.cells.at(row, column).look);
        if (known == donor.anims.end() || sign == '=' || sign == 'n') return;
        anims.push_back(known->second);
        anims.back().cell = u16(row * kGroundCells + column);
    });
    return anims;
}

LevelGround make_ground(const Plan& plan, const DesignMap& map, const Heights& heights, const DonorLevel& donor) {
    LevelGround ground;
    ground.models = donor.models;
    for (const PlacedObject& object : plan.objects) ground.objects.push_back(to_record(object, heights));
    std::transform(heights.all.begin(), heights.all.end(), ground.heights.all.begin(),
                   [](s32 height) { return s16(-height / kHeightStep); });
    ground.cells = choose_cells(map, heights, plan.bases, donor);
    ground.frames = donor.frames;
    ground.anims = moving_cells(ground, map, donor);
    return ground;
}

std::vector<u8> base_block(std::vector<Place> bases) {  // clockwise from the north-west
    const auto turn = [](Place base) { return base.z > 0 ? base.x > 0 : 2 + (base.x < 0); };
    std::stable_sort(bases.begin(), bases.end(), [&](Place a, Place b) { return turn(a) < turn(b); });
    std::vector<u8> block;
    builder_put(block, u32(bases.size()));
    for (const Place base : bases)
        builder_put(block,
                    PldBase{builder_field<s16>(base.x - kHalfCellSize), builder_field<s16>(base.z - kHalfCellSize)});
    return block;
}

std::vector<u8> goal_block(const std::vector<Place>& goals) {
    std::vector<u8> block;
    builder_put(block, u32(goals.size()));
    for (const Place goal : goals) builder_put(block, std::array<s16, 4>{s16(goal.x), 0, s16(goal.z), 0});
    return block;
}

std::vector<u8> crate_block(const std::array<std::vector<u16>, 3>& zones) {
    std::vector<u8> block;
    builder_put(block, u32(zones.size()));
    for (std::vector<u16> cells : zones) {
        std::sort(cells.begin(), cells.end());
        builder_put(block, u32(cells.size()));
        builder_put_all(block, cells);
        if (cells.size() % 2) builder_put(block, u16(0));
    }
    return block;
}

std::vector<u8> compose_level(const char* design, std::span<const u8> donor_level,
                              const BuilderEntryReader& read_entry) {
    std::vector<BindEntry> files = bind_read(donor_level, "donor");
    DonorLevel donor = builder_read_donor(files);
    const DesignMap map = builder_read_design(design);

    ModelGroups groups;
    if (std::any_of(map.all.begin(), map.all.end(), [](char sign) {
            const std::string_view group = builder_legend(sign)->models;
            return group == "rock" || group == "pine";
        }))
        groups = builder_import_models(files, read_entry, donor.models);
    groups["fruit"] = donor.fruit_trees;

    Plan plan = place_everything(map, donor, groups);
    const Heights heights = builder_heights(map);
    add_ford_zones(plan, heights);
    for (const FlatArea& area : plan.flat_areas) check_flat(area, heights);
    const LevelGround ground = make_ground(plan, map, heights, donor);

    const ZoneMap zones = make_zones(map, heights);
    check_crate_zones(plan, zones);
    std::vector<HalfCell> bases;
    for (const Place base : plan.bases)
        bases.push_back({to_grid(base.z, kHalfCellSize), to_grid(base.x, kHalfCellSize)});
    const LevelWalls walls = builder_make_walls(zones, bases, heights);
    check_crates_in_reach(plan, walls.reached);
    check_rim(zones, bases);

    LevelPlaces places;
    places.header = donor.pld_header;
    places.blocks.fill(std::vector<u8>(4));  // nothing of that
    places.blocks[kPldBases] = base_block(plan.bases);
    places.blocks[kPldGoals] = goal_block(plan.goals);
    places.blocks[kPldCrateZones] = crate_block(plan.crate_zones);
    places.blocks[kPldUnits] = {0, 0, u8(donor.units), u8(donor.units >> 8)};
    places.blocks[kPldWallPaths] = walls.paths;
    places.blocks[kPldTunnels] = builder_write_tunnels(map);

    const auto replace = [&](const char* suffix, std::vector<u8> data) {
        files[builder_find_entry(files, suffix)].data = std::move(data);
    };
    replace(".PND", builder_write_pnd(ground));
    replace(".PLD", builder_write_pld(places));
    replace(".CL2", walls.cl2);
    replace(".PTH", builder_write_pth(zones));
    return bind_write(files);
}

}  // namespace

bool builder_build_level(const char* design, std::span<const u8> donor, const BuilderEntryReader& read_entry,
                         std::vector<u8>& level, std::string& error) {
    level.clear();
    error.clear();
    try {
        level = compose_level(design, donor, read_entry);
        if (level.size() > kMostLevelBytes)
            throw Fail("the level is " + std::to_string(level.size()) + " bytes, more than Quarry's size word " +
                       std::to_string(kMostLevelBytes));
        return true;
    } catch (const Fail& fail) {
        error = fail.what();
    } catch (const std::exception& exception) {
        error = std::string("level_gen: ") + exception.what();
    }
    level.clear();
    return false;
}
