/*
 * Picks cells of the donor's ground for the new map. flat_cell goes by the kinds that a legend
 * sign lists; shape_cell goes by the depths of the corners, the water flag and the height. Both
 * reduce the donor's cells to one for each look, the commonest, and let `variant` choose among
 * those. The results stay in the chooser's maps, so a later call for the same sign, or for the
 * same shape and height, searches no more, and the references handed out stay good while the
 * chooser lives. The donor is held by reference and has to outlive it.
 */
#include "levels/builder/cells.h"

#include "levels/builder/arithmetic.h"

#include <algorithm>
#include <numeric>

namespace {

// The list must not be empty, since the result is dereferenced at once. It refers into `cells`, so
// it has to be copied before that list goes.
const PndCell& most_common(const std::vector<PndCell>& cells) {  // the first of them, where several are
    std::map<PndCell, u32> counts;
    for (const PndCell& cell : cells) ++counts[cell];
    return *std::max_element(cells.begin(), cells.end(),
                             [&](const PndCell& a, const PndCell& b) { return counts[a] < counts[b]; });
}

std::vector<PndCell> one_of_each_look(const std::vector<PndCell>& cells) {
    std::map<CellLook, std::vector<PndCell>> looks;
    for (const PndCell& cell : cells) looks[cell.look].push_back(cell);
    std::vector<PndCell> result;
    for (const auto& [look, same] : looks) result.push_back(most_common(same));
    return result;
}

// Slopes of the same form have the same corners once the highest difference counts as 2.
std::array<s32, 4> form(const CellShape& shape) {
    std::array<s32, 4> corners = shape.corners;
    // A flat shape has depth 0 and skips the division. Otherwise {0, 0, 512, 512} and {0, 0, 1024,
    // 1024} both become {0, 0, 2, 2}, so a gentle and a steep slope can share a form.
    if (const s32 depth = *std::max_element(corners.begin(), corners.end()))
        for (s32& corner : corners) corner = s32(builder_div_round(2 * corner, depth));
    return corners;
}

s32 steepness_difference(const CellShape& a, const CellShape& b) {
    const auto depth = [](const CellShape& shape) {
        return *std::max_element(shape.corners.begin(), shape.corners.end());
    };
    return std::abs(depth(a) - depth(b));
}

s32 corner_difference(const CellShape& a, const CellShape& b) {
    s32 sum = 0;
    for (u32 i = 0; i < 4; ++i) sum += std::abs(a.corners[i] - b.corners[i]);
    return sum;
}

// The cells at about that height which show what most of them show.
std::vector<PndCell> cells_at_height(const std::vector<ShapedCells::Cell>& cells, s32 height_sum) {
    // Cells up to this much further off than the nearest one still count: if the nearest differs
    // by 256, all up to 768 do.
    constexpr s32 kAsGood = 512;
    const auto distance = [&](const ShapedCells::Cell& cell) { return std::abs(cell.height_sum - height_sum); };
    s32 least = distance(cells.front());
    for (const ShapedCells::Cell& cell : cells) least = std::min(least, distance(cell));

    std::map<CellKind, std::vector<PndCell>> kinds;
    for (const ShapedCells::Cell& cell : cells)
        if (distance(cell) <= least + kAsGood) kinds[cell.cell.look.kind()].push_back(cell.cell);
    // Walked backwards: max_element keeps the first of equals, so among kinds with equally many
    // cells the greatest wins.
    const auto most = std::max_element(kinds.rbegin(), kinds.rend(),
                                       [](const auto& a, const auto& b) { return a.second.size() < b.second.size(); });
    return one_of_each_look(most->second);
}

}  // namespace

const PndCell& CellChooser::flat_cell(const LegendSign& sign, u32 variant) {
    std::vector<std::vector<PndCell>>& kinds = flat[sign.sign];
    if (kinds.empty())
        for (const CellKind& kind : sign.kinds)
            if (const auto cells = donor.flat_cells.find(kind); cells != donor.flat_cells.end())
                kinds.push_back(one_of_each_look(cells->second));
    if (kinds.empty()) throw Fail(std::string("the donor has no flat cell of the kinds of '") + sign.sign + "'");
    // With three kinds, variant 7 takes kind 7 % 3 = 1 and look 7 / 3 = 2, wrapped to the number
    // of looks. Kinds that the donor lacks are not counted.
    const std::vector<PndCell>& looks = kinds[variant % kinds.size()];
    return looks[variant / kinds.size() % looks.size()];
}

std::size_t CellChooser::closest_shape(const CellShape& shape) const {
    std::vector<std::size_t> candidates;
    for (std::size_t i = 0; i < donor.shapes.size(); ++i) {
        if (donor.shapes[i].shape == shape) return i;
        if (donor.shapes[i].shape.water == shape.water) candidates.push_back(i);
    }
    // No shape of the donor agrees on water, so all of them compete and water is ignored.
    if (candidates.empty()) {
        candidates.resize(donor.shapes.size());
        std::iota(candidates.begin(), candidates.end(), 0);
    }
    if (candidates.empty()) throw Fail("the donor has no cells");

    const auto least = [&](auto begin, auto end, auto difference) {
        return *std::min_element(begin, end, [&](std::size_t a, std::size_t b) {
            return difference(donor.shapes[a].shape, shape) < difference(donor.shapes[b].shape, shape);
        });
    };
    // Shapes of the same form go first and are judged by steepness; only without any do the single
    // corners decide. The partition is stable, so ties go to the earliest of the donor's shapes.
    const auto same_form = std::stable_partition(candidates.begin(), candidates.end(), [&](std::size_t i) {
        return form(donor.shapes[i].shape) == form(shape);
    });
    return same_form != candidates.begin() ? least(candidates.begin(), same_form, steepness_difference)
                                           : least(candidates.begin(), candidates.end(), corner_difference);
}

const PndCell& CellChooser::shape_cell(const std::array<s32, 4>& corners, bool water, u32 variant) {
    CellShape shape{corners, water};
    // Less is higher here, so the smallest value is the highest corner: {256, 256, -256, -256}
    // gives the depths {512, 512, 0, 0}. The sum further down uses the heights as they came, here
    // 0.
    const s32 highest = *std::min_element(corners.begin(), corners.end());
    for (s32& corner : shape.corners) corner -= highest;
    const auto [known, is_new] = shapes.try_emplace(shape);
    if (is_new) known->second = closest_shape(shape);
    const s32 height_sum = std::accumulate(corners.begin(), corners.end(), 0);
    std::vector<PndCell>& looks = by_shape[{known->second, height_sum}];
    if (looks.empty()) looks = cells_at_height(donor.shapes[known->second].cells, height_sum);
    return looks[variant % looks.size()];
}
