#include "levels/builder/builder.h"

#include "levels/attempt.h"
#include "levels/builder/arithmetic.h"
#include "levels/builder/cells.h"
#include "levels/builder/fields.h"
#include "levels/builder/plan.h"
#include "levels/builder/tunnels.h"

#include <algorithm>

namespace {

// --- The ground ---------------------------------------------------------------------------------------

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

using Cells = Grid<PndCell, kGroundCells>;

Cells choose_cells(const DesignMap& map, const Heights& heights, const std::vector<Place>& bases,
                   const DonorLevel& donor) {
    constexpr s32 kPadHeight = 256;
    const auto pads = landing_pads(bases, donor);
    CellChooser chooser(donor);
    const auto choose = [&](s32 row, s32 column) {
        const LegendSign& sign = sign_at_cell(map, row, column);
        const u32 variant = 13 * row + 7 * column;
        if (cell_slope(heights, row, column) == 0) {
            const auto pad = pads.find({row, column});
            if (pad != pads.end() && heights.at(row, column) == kPadHeight) return pad->second;
            if (!sign.kinds.empty()) return chooser.flat_cell(sign, variant);
        }
        return chooser.shape_cell(cell_corners(heights, row, column), sign.land == Land::water, variant);
    };
    Cells cells;
    for_each_cell([&](s32 row, s32 column) { cells.at(row, column) = choose(row, column); });
    return cells;
}

ZoneMap make_zones(const DesignMap& map, const Heights& heights) {
    constexpr s32 kCliff = 1024;  // no unit climbs a cell this steep
    ZoneMap zones;
    for_each_cell([&](s32 row, s32 column) {
        const bool water = sign_at_cell(map, row, column).land == Land::water;
        const Zone zone = cell_slope(heights, row, column) >= kCliff ? kNoGo : water ? kWater : kOpenGround;
        for (const s32 z : {2 * row, 2 * row + 1})
            for (const s32 x : {2 * column, 2 * column + 1}) zones.at(z, x) = zone;
    });
    return zones;
}

// --- The files ----------------------------------------------------------------------------------------

PndObject to_record(const PlacedObject& object, const Heights& heights) {
    const auto [x, z] = object.place;
    const s64 row = builder_div_round(z + kGroundEdge, kCellSize),
              column = builder_div_round(x + kGroundEdge, kCellSize);
    if (!Heights::has(s32(row), s32(column))) throw Fail("an object is off the map");
    PndObject record{};
    record.model = builder_field<s16>(object.model.model);
    record.x = builder_field<u16>(builder_floor_div(x + kGroundEdge, 64));
    record.y = builder_field<s16>(builder_floor_div(-heights.at(s32(row), s32(column)), kHeightStep));
    record.z = builder_field<u16>(builder_floor_div(kGroundEdge - z, 64));
    record.type = object.model.type;
    record.turn_y = object.turn;
    return record;
}

// Cells move as the donor's of the same look do, but for those in still water.
std::vector<PndAnim> moving_cells(const Cells& cells, const DesignMap& map, const DonorLevel& donor) {
    std::vector<PndAnim> anims;
    for_each_cell([&](s32 row, s32 column) {
        const char sign = map.at(row / 2, column / 2);
        const auto known = donor.anims.find(cells.at(row, column).look);
        if (known == donor.anims.end() || sign == '=' || sign == 'n') return;
        anims.push_back(known->second);
        anims.back().cell = u16(row * kGroundCells + column);
    });
    return anims;
}

std::vector<u8> write_ground(const LevelPlan& plan, const DesignMap& map, const Heights& heights, const Cells& cells,
                             const DonorLevel& donor) {
    LevelGround ground;
    ground.models = donor.models;
    for (const PlacedObject& object : plan.objects) ground.objects.push_back(to_record(object, heights));
    std::transform(heights.all.begin(), heights.all.end(), ground.heights.all.begin(),
                   [](s32 height) { return s16(-height / kHeightStep); });
    ground.cells = cells;
    ground.frames = donor.frames;
    ground.anims = moving_cells(cells, map, donor);
    return builder_write_pnd(ground);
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

std::vector<u8> focus_block(const std::vector<Place>& points) {
    std::vector<u8> block;
    builder_put(block, u32(points.size()));
    for (const Place point : points) builder_put(block, std::array<s16, 4>{s16(point.x), 0, s16(point.z), 0});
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

std::vector<u8> write_places(const LevelPlan& plan, const DesignMap& map, const LevelWalls& walls,
                             const DonorLevel& donor) {
    LevelPlaces places;
    places.header = donor.pld_header;
    places.blocks.fill(std::vector<u8>(4));  // nothing of that
    places.blocks[kPldBases] = base_block(plan.bases);
    places.blocks[kPldFocusPoints] = focus_block(plan.focus_points);
    places.blocks[kPldCrateZones] = crate_block(plan.crate_zones);
    places.blocks[kPldUnits] = {0, 0, u8(donor.units), u8(donor.units >> 8)};
    places.blocks[kPldWallPaths] = walls.paths;
    places.blocks[kPldTunnels] = builder_write_tunnels(map);
    return builder_write_pld(places);
}

bool has_imported_models(const DesignMap& map) {
    return std::any_of(map.all.begin(), map.all.end(), [](char sign) {
        const std::string_view group = builder_legend(sign)->models;
        return group == "rock" || group == "pine";
    });
}

std::vector<u8> compose_level(const char* design, std::span<const u8> donor_level,
                              const BuilderEntryReader& read_entry) {
    std::vector<PackageFile> files = bind_read(donor_level, "donor");
    DonorLevel donor = builder_read_donor(files);
    const DesignMap map = builder_read_design(design);
    ModelGroups groups;
    if (has_imported_models(map)) groups = builder_import_models(files, read_entry, donor.models);
    groups["fruit"] = donor.fruit_trees;

    LevelPlan plan = plan_level(map, donor, groups);
    const Heights heights = builder_heights(map);
    plan_ford_zones(plan, heights);
    check_flat_areas(plan, heights);
    const Cells cells = choose_cells(map, heights, plan.bases, donor);

    const ZoneMap zones = make_zones(map, heights);
    check_crate_zones(plan, zones);
    std::vector<HalfCell> bases;
    for (const Place base : plan.bases)
        bases.push_back({to_grid(base.z, kHalfCellSize), to_grid(base.x, kHalfCellSize)});
    const LevelWalls walls = builder_make_walls(zones, bases, heights);
    check_crates_in_reach(plan, walls.reached);
    check_rim(zones, bases);

    const auto replace = [&](const char* suffix, std::vector<u8> data) {
        files[builder_find_entry(files, suffix)].data = std::move(data);
    };
    replace(".PND", write_ground(plan, map, heights, cells, donor));
    replace(".PLD", write_places(plan, map, walls, donor));
    replace(".CL2", walls.cl2);
    replace(".PTH", builder_write_pth(zones));
    return bind_write(files);
}

}  // namespace

bool builder_build_level(const char* design, std::span<const u8> donor, const BuilderEntryReader& read_entry,
                         std::vector<u8>& level, std::string& error) {
    level.clear();
    return attempt("level_gen", error, [&] {
        std::vector<u8> built = compose_level(design, donor, read_entry);
        if (built.size() > kMostLevelBytes)
            throw Fail("the level is " + std::to_string(built.size()) + " bytes, more than Quarry's size word " +
                       std::to_string(kMostLevelBytes));
        level = std::move(built);
    });
}
