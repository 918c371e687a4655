#include "game_disc/files/ground.h"

#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"

#include <algorithm>

namespace {

constexpr int kTile = 64, kColumns = 16, kRows = 4;

// Where a material meets grass: how much of the tile it takes, by its corners. A cell turns them as it needs them.
enum Shape { kOneCorner, kOneSide, kTwoCorners, kThreeCorners, kWhole, kShapes };
constexpr bool kCornersOfShape[kShapes][4] = {  // north-west, north-east, south-east, south-west
    {true, false, false, false},
    {true, true, false, false},
    {true, false, true, false},
    {true, true, false, true},
    {true, true, true, true}};

// --- Colours: 0 to 5 are grass in every row ----------------------------------------------------------

constexpr std::array<u32, 6> kGrassColours = {0x4C7A2E, 0x5A8C36, 0x679C3E, 0x76AB47, 0x88BA54, 0xA2CB68};
constexpr int kFirstOwn = 6, kOwn = 10;

// A colour table for each material: from dark to light.
constexpr u32 kDark[kMaterials] = {0x3A5E26, 0x6E5A44, 0x4A3020, 0x1E4E66, 0x6A4526};
constexpr u32 kLight[kMaterials] = {0xF6E9A0, 0xE6D6B4, 0xA9794C, 0xA8E4E0, 0xD8A868};

std::vector<u32> colours_of(int material) {
    std::vector<u32> colours(kGrassColours.begin(), kGrassColours.end());
    for (int i = 0; i < kOwn; ++i) colours.push_back(mix(kDark[material], kLight[material], i, kOwn - 1));
    return colours;
}

int own(int shade) { return kFirstOwn + std::clamp(shade, 0, kOwn - 1); }

// --- Materials ---------------------------------------------------------------------------------------

int grass(int x, int y, int seed) {
    const int blades = grain(x, y / 3, seed) / 64, patches = cloud(x, y, 16, kTile, seed) / 72;
    return std::clamp(blades / 2 + patches, 0, 5);
}

int gravel(int x, int y) {
    int nearest = 1 << 20, second = nearest, stone = 0;
    for (int row = -1; row <= 8; ++row)  // a stone in each field of 8 x 8
        for (int column = -1; column <= 8; ++column) {
            const int c = (column + 8) % 8, r = (row + 8) % 8;
            const int dx = x - column * 8 - grain(c, r, 1) / 37, dy = y - row * 8 - grain(c, r, 2) / 37;
            const int distance = dx * dx + dy * dy;
            if (distance < nearest) second = nearest, nearest = distance, stone = grain(c, r, 3);
            else second = std::min(second, distance);
        }
    const int rim = root(second) - root(nearest);
    return rim < 1 ? 1 : 4 + stone / 64 + (rim > 2) + (grain(x, y, 4) > 200);
}

int soil(int x, int y) { return 1 + cloud(x, y, 8, kTile, 5) / 60 + grain(x, y, 6) / 90; }

int pond(int x, int y) {
    const int wave = (cloud(x, y, 16, kTile, 7) + cloud(x + 20, y, 8, kTile, 8) / 2) / 2;
    return 2 + wave / 40 + (wave % 40 > 34 ? 3 : 0);
}

int boards(int x, int y) {
    const int board = y / 16, line = y % 16;
    if (line == 0) return 0;
    if ((x + board * 37) % kTile == 0) return 1;
    const int fibre = cloud(x, y * 4, 32, kTile, 10 + board) / 40 + cloud(x * 2, y * 16, 16, kTile, 9) / 64;
    return 2 + fibre + (line == 1) - (line == 15);
}

int texel(int material, int x, int y) {
    switch (material) {
        case kGravel:
            return own(gravel(x, y));
        case kSoil:
            return own(soil(x, y));
        case kPond:
            return own(pond(x, y));
        case kBoards:
            return own(boards(x, y));
        default:
            return grass(x, y, 0);
    }
}

// How far inside the material a texel lies: 0 at its edge. Noise makes the edge ragged, but not where tiles meet.
int depth_in(Shape shape, int x, int y, int material) {
    const auto corner = [&](int i) { return kCornersOfShape[shape][i] ? 64 : -64; };
    const int north = corner(0) * (63 - x) + corner(1) * x, south = corner(3) * (63 - x) + corner(2) * x;
    const int even = (north * (63 - y) + south * y) / (63 * 63);
    const int calm = std::min({x, y, 63 - x, 63 - y, 16});
    return even + (cloud(x, y, 8, kTile, 20 + material) - 128) * calm / 64;
}

int border_texel(Shape shape, int x, int y, int material) {
    const int depth = depth_in(shape, x, y, material);
    if (depth < -6) return grass(x, y, 0);
    if (depth < 0) return grass(x, y, 0) / 2;  // the shade of the edge
    if (depth < 5) return own(material == kPond ? 8 : 1);
    return texel(material, x, y);
}

// --- The sheet: a row of plain grass, then the shapes of the other materials, one after the other -----

constexpr int kGrassTiles = 4;
constexpr int tile_of(int material, Shape shape) { return kGrassTiles + (material - 1) * kShapes + shape; }
static_assert(tile_of(kMaterials - 1, kWhole) < kColumns * kRows);

constexpr struct { s8 u, v; } kTileCorners[4] = {{0, 0}, {63, 0}, {63, 63}, {0, 63}};

// The tile's corner `turn` lies in the north-west.
CellLook look(int tile, int turn, int palette) {
    const auto corner = [=](int i) { return kTileCorners[(turn + i) % 4]; };
    const int u = tile % kColumns * kTile + corner(0).u, v = tile / kColumns * kTile + corner(0).v;
    return {u8(u),
            u8(u >> 8),
            u8(v),
            s8(corner(1).u - corner(0).u),
            s8(corner(1).v - corner(0).v),
            s8(corner(3).u - corner(0).u),
            s8(corner(3).v - corner(0).v),
            u8(palette)};
}

}  // namespace

std::vector<u8> ground_tiles() {
    Picture sheet(kColumns * kTile, kRows * kTile, colours_of(0));
    for (int material = 1; material < kMaterials; ++material) sheet.palettes.push_back(colours_of(material));
    const auto paint = [&](int tile, auto rule) {
        for (int y = 0; y < kTile; ++y)
            for (int x = 0; x < kTile; ++x)
                sheet.at(tile % kColumns * kTile + x, tile / kColumns * kTile + y) = u8(rule(x, y));
    };
    for (int i = 0; i < kGrassTiles; ++i)
        paint(i, [=](int x, int y) {
            const int flower = i < 2 ? 0 : grain(x / 2, y / 2, 40 + i);
            return flower > 253 ? 15 : grass(x, y, 0);
        });
    for (int material = 1; material < kMaterials; ++material)
        for (const Shape shape : {kOneCorner, kOneSide, kTwoCorners, kThreeCorners, kWhole})
            paint(tile_of(material, shape), [=](int x, int y) {
                return shape == kWhole ? texel(material, x, y) : border_texel(shape, x, y, material);
            });
    return sheet.tim();
}

CellLook ground_cell_look(const std::array<Material, 4>& corners, u32 variety) {
    const Material material = *std::ranges::max_element(corners);
    if (material == kGrass) return look(variety % 8 ? int(variety % 2) : int(2 + variety / 8 % 2), 0, 0);
    for (int turn = 0; turn < 4; ++turn)
        for (const Shape shape : {kOneCorner, kOneSide, kTwoCorners, kThreeCorners, kWhole}) {
            const auto fits = [&](int i) { return (corners[i] == material) == kCornersOfShape[shape][(i + turn) % 4]; };
            if (fits(0) && fits(1) && fits(2) && fits(3)) return look(tile_of(material, shape), turn, material);
        }
    return look(0, 0, 0);
}
