/*
 * Checks cubes, blocks of cubes and what is drawn with them by what can be seen: area on the
 * screen, texture corners, palettes and the number of packets. For the area, the corners of an
 * ideal cube are projected in floating point, and their outline is compared with the sum of the
 * drawn quads, so a missing or wrongly turned face shows up as a difference. Drawing changes the
 * matrices in the GTE, so the cube tests restore the view first. The later tests build bases,
 * bombs and crates by hand and look at the packets after each change of a flag.
 */
#include "battle/drawing/blocks.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/bombs.h"
#include "battle/blocks/drops.h"
#include "battle/drawing/polygons.h"
#include "battle/level/entries.h"
#include "battle/objects/crates.h"
#include "tests/recompiled/drawing_fixture.h"

#include <array>
#include <cmath>

namespace {

using Corner = std::array<double, 2>;

// Adds the cross products of neighbouring corners, the last with the first. As y grows downwards,
// clockwise is positive: (0, 0), (1, 0), (1, 1) gives 1, twice the area of that triangle.
double twice_area(const std::vector<Corner>& polygon) {
    double sum = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Corner &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        sum += a[0] * b[1] - a[1] * b[0];
    }
    return sum;
}

// The outline of points, clockwise on the screen
std::vector<Corner> outline(std::vector<Corner> points) {
    // Sorted points are walked forwards for one half of the outline and backwards for the other. A
    // point that makes no clockwise turn is taken out again.
    std::ranges::sort(points);
    std::vector<Corner> hull;
    for (int half = 0; half < 2; ++half) {
        const std::size_t start = hull.size();
        for (const Corner& p : points) {
            while (hull.size() >= start + 2 && twice_area({hull[hull.size() - 2], hull.back(), p}) <= 0)
                hull.pop_back();
            hull.push_back(p);
        }
        // The end of this half is the start of the other one and would be there twice.
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
}

struct Cubes : DrawingFixture {
    const Ptr<Placement> place = make<Placement>();
    const Ptr<Point> up = make<Point>();
    const Ptr<TextureRef> texture = make<TextureRef>();

    Cubes() {
        place->position.set(100, -50, 1500);
        up->set(0, 4096, 0);
        texture->clut = 0x7B40;
        texture->page = 10;
        texture->u = 64;
        texture->v = 128;
    }

    // Of a cube around a point, turned by a matrix
    static double area_on_screen(const RotationMatrix& turn, Vector middle, double half) {
        // The middle is given in view space; just the corners around it are turned. Each is
        // divided by its own depth, as the GTE does.
        std::vector<Corner> corners;
        for (int i = 0; i < 8; ++i) {
            const double v[] = {i & 1 ? half : -half, i & 2 ? half : -half, i & 4 ? half : -half};
            const auto along = [&](const ShortVector& row) {
                return (row.x * v[0] + row.y * v[1] + row.z * v[2]) / 4096;
            };
            const double z = middle.z + along(turn.rows[2]);
            corners.push_back(
                {(middle.x + along(turn.rows[0])) * kDistance / z, (middle.y + along(turn.rows[1])) * kDistance / z});
        }
        return twice_area(outline(corners));
    }
    // Clockwise quads count, others would leave holes.
    static double area_of(const std::vector<Packet>& faces, u32 first_vertex, u32 step) {
        double sum = 0;
        for (const Packet face : faces) {
            std::vector<Corner> corners;
            // The GPU takes the corners of a quad row by row, so the last two change places to go
            // around it.
            for (const u32 i : {0, 1, 3, 2}) {
                const u32 vertex = face[first_vertex + step * i];
                // Shifting by 21 keeps 11 bits with their sign. The bits above can hold marks from
                // the clipping test and would spoil the area.
                const auto place = [](u32 bits) { return double(s32(bits << 21) >> 21); };  // as the GPU reads it
                corners.push_back({place(vertex), place(vertex >> 16)});
            }
            sum += twice_area(corners);
        }
        return sum;
    }
};

TEST_F(Cubes, HaveNoHolesFromAnySide) {
    for (s32 degree = 0; degree < 360; degree += 3) {
        // Both angles are 0 just for the first degree, and there the cube reports a changed
        // translation alone. 4096 is a full turn.
        place->angles.set(s16(degree * 8), s16(degree * 4096 / 360), 0);
        eng_matrix_turn_zyx(FIELD(place, angles), FIELD(place, matrix));
        gte_restore_view(kAllChanged);
        u32 changed = 0;
        const auto faces = drawn([&] { changed = eng_draw_cube(place, up, texture); });
        ASSERT_EQ(changed, degree ? kAllChanged : kTranslationChanged);
        ASSERT_LE(faces.size(), 3u);
        // The cube stands on its position, so its middle is 128 above it: -50 - 128 = -178.
        const double expected = area_on_screen(place->matrix, {100, -178, 1500}, 128);
        // The vertices are words 2, 4, 6 and 8. Whole pixels make the sum inexact, so 4 percent
        // are allowed.
        ASSERT_NEAR(area_of(faces, 2, 2), expected, expected / 25) << degree;
    }
}

TEST_F(Cubes, TiltAndShowTheirTexture) {
    u32 changed = 0;
    const auto look = [&](Ptr<TextureRef> which) {
        gte_restore_view(kAllChanged);
        return drawn([&] { changed = eng_draw_cube(place, up, which); });
    };
    const auto faces = look(texture);
    const Packet front = faces.back();
    EXPECT_EQ(front[1] >> 24, 0x2Cu);
    // Palette 0x7B40 and the corner v 128, u 64. The opposite corner in word 9 is 63 further each
    // way: 0x80 + 0x3F = 0xBF and 0x40 + 0x3F = 0x7F.
    EXPECT_EQ(front[3], 0x7B408040u);
    EXPECT_EQ(front[5], 0x000A807Fu);
    EXPECT_EQ(front[7], 0xBF40u);
    EXPECT_EQ(front[9], 0xBF7Fu);
    const s32 width = s16(front[4]) - s16(front[2]);

    const Ptr<TextureRef> chest = eng_block_texture(2);
    const Packet large = look(chest).back();
    // Not exactly double, because the front of the larger cube is also nearer to the camera.
    EXPECT_NEAR(s16(large[4]) - s16(large[2]), 2 * width, 25);

    // In the middle of the screen perspective does not slant the sides, so the lean comes from up
    // alone.
    place->position.x = 0;
    up->set(1000, 3972, 0);
    const Packet tilted = look(texture).back();
    EXPECT_EQ(changed, u32(kRotationChanged | kTranslationChanged));
    EXPECT_LT(s16(tilted[2]), s16(tilted[6])) << "its top leans to the left";
}

TEST_F(Cubes, OfABlockLookLikeOneLargeCube) {
    const Ptr<Point> position = make<Point>();
    const Ptr<RotationMatrix> view = FIELD(drawn_view, camera.rotation);
    const Ptr<Point> angles = make<Point>();
    drawn_view->camera.z = 3000;
    for (s32 degree = 0; degree < 360; degree += 15) {
        angles->set(300, s16(degree * 4096 / 360), 0);
        eng_matrix_turn_zyx(angles, view);
        // Three cubes of 256 are 768 wide, half of it 384. The block stands on its position, so y
        // 384 below puts its middle at the height of the camera.
        const double expected = area_on_screen(*view, {0, 0, 3000}, 384);
        position->set(0, 384, 0);
        gte_restore_view(kAllChanged);
        const auto faces = drawn([&] { eng_draw_cube_block(position, 63, texture); });
        // 63 is 3 by 3 by 3 cubes, nine faces to a side, with two or three sides in view.
        ASSERT_TRUE(faces.size() == 18 || faces.size() == 27) << degree;
        ASSERT_NEAR(area_of(faces, 2, 2), expected, expected / 25) << degree;
    }
    view->set_identity();
    gte_restore_view(kAllChanged);
    // Two cubes across share one picture, so the second starts 32 texels further: 0x40 + 0x20 =
    // 0x60.
    const auto faces = drawn([&] { eng_draw_cube_block(position, 2 | 1 << 2 | 1 << 4, texture); });
    ASSERT_GE(faces.size(), 2u);
    std::vector<u32> texels;
    for (const Packet face : faces) texels.push_back(face[3]);
    EXPECT_TRUE(std::ranges::count(texels, 0x7B408040u) && std::ranges::count(texels, 0x7B408060u))
        << "half of it each";
    EXPECT_TRUE(drawn([&] { eng_draw_cube_block(position, 3, texture); }).empty()) << "no layers";
}

// --- The blocks of a sector --------------------------------------------------------------------------

TEST_F(Cubes, FreeCellsOfABaseAreShown) {
    const Ptr<TeamBase> base = make<TeamBase>();
    base->owner = teams;
    base->grid_x = -256;
    base->grid_z = 1500;
    teams->building_item = 4;
    teams->side = 1;
    const auto look = [&] { return drawn([&] { eng_draw_build_grid(cpu, base); }); };
    // The index is the item being built, set above; the value stands for 2 * 2 * 1 = 4 cells.
    footprints[4] = 2 | 2 << 2 | 1 << 4;
    const std::size_t all = look().size();
    EXPECT_GE(all, 4u);
    EXPECT_EQ(look()[0][2], 0x2AFF4020u);
    base->cells[0] = make<Block>();
    EXPECT_LT(look().size(), all) << "a block lies in the first cell of the lowest layer";
    base->is_closed = 1;
    EXPECT_TRUE(look().empty());
}

TEST_F(Cubes, BlocksAndBombsFallUnderAMarker) {
    const Ptr<Bomb> bomb = make<Bomb>();
    bomb->object_flags = kObjectIsDrawn;
    bomb->position.set(0, 400, 4000);
    bomb->matrix.set_identity();
    bomb->up.set(0, 4096, 0);
    bomb->size = 21;
    bomb->texture = texture;
    bomb->model = make_model(1);
    *drop_marker = make_model(2);
    // Different palettes make it possible to tell which nodes of the marker were drawn.
    for (u32 i = 0; i < 2; ++i) model_part(*drop_marker)->nodes[i].palette = u16(20 + i);
    u32 changed = 0;
    const auto look = [&] { return drawn([&] { changed = call_at<u32>(cpu, 0x800971F8, bomb, kLightsChanged); }); };
    EXPECT_TRUE(palettes(look()).empty());
    EXPECT_EQ(changed, u32(kTranslationChanged));
    bomb->flags = kBlockDrops;
    bomb->drop_point.set(0, 0, 4000);
    EXPECT_EQ(palettes(look()), (std::vector<u32>{20, 21}));
    // The drawing itself writes the height of the drop point, from the position of the bomb: 400 -
    // 768 = -368. For the chest below it is 1024 instead.
    EXPECT_EQ(bomb->drop_point.y, 400 - 768);
    EXPECT_EQ(changed, u32(kAllChanged));
    bomb->flags = kBlockDrops | kBlockIsChest | kBlockIsBomb;
    EXPECT_EQ(palettes(look()), (std::vector<u32>{0, 20})) << "its model, and the marker's first node";
    EXPECT_EQ(bomb->drop_point.y, 400 - 1024);
}

TEST_F(Cubes, CratesAreModelsOrPicturesInARing) {
    const Ptr<Crate> crate = make<Crate>();
    const Ptr<LevelEntry> entry = make<LevelEntry>();
    crate->entry = entry;
    crate->object_flags = kObjectIsDrawn;
    crate->position.set(0, 0, 2000);
    crate->matrix.set_identity();
    const auto look = [&] { return drawn([&] { call_at<u32>(cpu, 0x800975A8, crate, kAllChanged); }); };
    const auto rings = [&](const std::vector<Packet>& list) {
        // A ring piece is counted by its second word, since a draw mode comes first; the picture
        // has its command in the first.
        return std::ranges::count_if(list, [](Packet p) { return p[2] >> 24 == 0x3A; });
    };
    const auto picture = look();
    EXPECT_GT(rings(picture), 4);
    EXPECT_EQ(std::ranges::count_if(picture, [](Packet p) { return p[1] >> 24 == 0x2C; }), 1);
    // With this number just one packet is left, so the ring is gone.
    entry->number = kFirstRandomCrate;
    EXPECT_EQ(look().size(), 1u);

    entry->category = kEntryMapObject;
    EXPECT_TRUE(look().empty()) << "without a model there is no ring either";
    crate->model = make_model(1);
    EXPECT_GT(rings(look()), 4);
    EXPECT_EQ(palettes(look()), (std::vector<u32>{0}));
    crate->object_flags = kObjectIsDrawn | kObjectFalls;
    EXPECT_EQ(rings(look()), 0);
    entry->category = kEntryWeapon;
    crate->flags = kCrateFlashes;
    EXPECT_EQ(palettes(look(), 0x2C), (std::vector<u32>{0}));
}

TEST_F(Cubes, SideColoursLieBelowEachOther) {
    NamedTexture& block = textures[0];
    disc_text(FIELD(textures, name), "BLOCK");
    *Ptr<Ram<u16>>{0x8004A7A4} = 1;
    block.page = 10;
    cluts->id = 0x1000;
    eng_block_textures_load(3);
    // A palette id counts rows from bit 6 upwards, so 64 is one row: 0x1000 + 3 * 64 = 0x10C0.
    // Textures 0, 2 and 1 take three rows one after the other, and cluts->id ends at the first of
    // them.
    EXPECT_EQ(eng_block_texture(0)->clut, 0x1000 + 3 * 64);
    EXPECT_EQ(eng_block_texture(1)->clut, 0x1000 + 5 * 64);
    EXPECT_EQ(eng_block_texture(2)->clut, 0x1000 + 4 * 64);
    EXPECT_EQ(cluts->id, 0x1000 + 3 * 64);
}

}  // namespace
