/*
 * Writes the tunnel block of a PLD file from the 'o' signs of the design. Each sign becomes a
 * strip of half-cells on the ground in front of it, and neighbouring strips along one face grow
 * into a single mouth. Only when all mouths are complete are partners sought, because a record
 * names its partner by its place in the list.
 */
#include "levels/builder/tunnels.h"

#include "levels/builder/fields.h"

#include <algorithm>

namespace {

// Directions follow the steps in mouth_at: 0 opens to the north, 1 to the south, 2 to the east and
// 3 to the west.
struct Mouth {  // half-cells in a row or a column
    u32 direction;
    s16 first_x, first_z, last_x, last_z;

    bool goes_on_with(const Mouth& next) const {  // along the same face of rock
        if (direction != next.direction) return false;
        // Mouths that open north or south lie along x, the others along z. The next one has to
        // start on the half-cell right after the last.
        return direction < 2 ? first_z == next.first_z && last_x + 1 == next.first_x
                             : first_x == next.first_x && last_z + 1 == next.first_z;
    }
    bool is_opposite(const Mouth& other) const {
        constexpr s32 kLast = kHalfCells - 1;
        // Half a turn swaps first and last. With 128 half-cells a side, x 8 to 11 at z 21 belongs
        // to x 116 to 119 at z 106.
        return first_x == kLast - other.last_x && first_z == kLast - other.last_z && last_x == kLast - other.first_x &&
               last_z == kLast - other.first_z;
    }
};

// Goes into the file byte for byte, so the order and sizes of the fields are the format.
struct TunnelRecord {
    u16 partner;
    u8 kind[2] = {0, 1};
    s16 first_x, first_z, last_x, last_z;
};

// In the ground before the rock.
Mouth mouth_at(const DesignMap& map, s32 row, s32 column) {
    constexpr s32 kSteps[4][2] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    std::vector<u32> open;
    for (u32 direction = 0; direction < 4; ++direction) {
        const s32 i = row + kSteps[direction][0], j = column + kSteps[direction][1];
        // A neighbour off the map does not count as ground.
        if (map.has(i, j) && builder_legend(map.at(i, j))->land == Land::ground) open.push_back(direction);
    }
    if (open.size() != 1) throw Fail("a tunnel mouth ('o') needs exactly one ground character next to it");
    const s16 x = s16(4 * column), z = s16(4 * row), x_end = s16(x + 3), z_end = s16(z + 3);
    // The strip is the second row of half-cells outside the square. A square with z from 16 to 19
    // gets z 21 to the north, or 14 to the south.
    switch (open[0]) {
        case 0: return {0, x, s16(z + 5), x_end, s16(z + 5)};
        case 1: return {1, x, s16(z - 2), x_end, s16(z - 2)};
        case 2: return {2, s16(x + 5), z, s16(x + 5), z_end};
        default: return {3, s16(x - 2), z, s16(x - 2), z_end};
    }
}

std::vector<Mouth> find_mouths(const DesignMap& map) {
    std::vector<Mouth> mouths;
    for (s32 row = 0; row < kDesignSide; ++row)
        for (s32 column = 0; column < kDesignSide; ++column) {
            if (map.at(row, column) != 'o') continue;
            const Mouth mouth = mouth_at(map, row, column);
            // Squares are visited with rising rows and columns, so a strip's start is known before
            // its continuation and only its end has to move. Three signs in columns 2 to 4 grow
            // from 8..11 to 8..15 to 8..19.
            const auto before = std::find_if(mouths.begin(), mouths.end(),
                                             [&](const Mouth& known) { return known.goes_on_with(mouth); });
            if (before == mouths.end()) mouths.push_back(mouth);
            else before->last_x = mouth.last_x, before->last_z = mouth.last_z;
        }
    return mouths;
}

}  // namespace

std::vector<u8> builder_write_tunnels(const DesignMap& map) {
    const std::vector<Mouth> mouths = find_mouths(map);
    std::vector<u8> block;
    builder_put(block, u32(mouths.size()));
    for (const Mouth& mouth : mouths) {
        const auto partner =
            std::find_if(mouths.rbegin(), mouths.rend(), [&](const Mouth& other) { return mouth.is_opposite(other); });
        if (partner == mouths.rend()) throw Fail("a tunnel mouth has no other end half way round the map");
        // Turns the reverse iterator into an index from the front: with three mouths, a match at
        // rbegin gives 3 - 0 - 1 = 2.
        builder_put(block, TunnelRecord{.partner = u16(mouths.rend() - partner - 1),
                                        .first_x = mouth.first_x,
                                        .first_z = mouth.first_z,
                                        .last_x = mouth.last_x,
                                        .last_z = mouth.last_z});
    }
    return block;
}
