// The new ground wears the donor's textures: for each of its cells the donor has one that looks right there.
#pragma once
#include "levels/builder/design.h"
#include "levels/builder/donor.h"

// It remembers what it found for the whole build. Where several cells look right, `variant` spreads them over the map.
class CellChooser {
public:
    explicit CellChooser(const DonorLevel& level) : donor(level) {}

    // Fail: the donor has no flat cell of the sign's kinds.
    const PndCell& flat_cell(const LegendSign& sign, u32 variant);
    // The heights of its corners: south-west, south-east, north-west, north-east. Fail: the donor has no cells.
    const PndCell& shape_cell(const std::array<s32, 4>& corners, bool water, u32 variant);

private:
    std::size_t closest_shape(const CellShape& shape) const;

    const DonorLevel& donor;
    std::map<char, std::vector<std::vector<PndCell>>> flat;                // of each sign, by kind
    std::map<CellShape, std::size_t> shapes;                               // among the donor's
    std::map<std::pair<std::size_t, s32>, std::vector<PndCell>> by_shape;  // and by the sum of the corners' heights
};
