#include "battle/ground/tiles.h"

#include "battle/views/view.h"
#include "sdk/random.h"
#include "tests/recompiled/battle_fixture.h"

#include <vector>

namespace {

struct Tiles : BattleFixture {
    const Ptr<TileAnimation> animations = make<TileAnimation>(4);
    const Ptr<GroundCell> cells = make<GroundCell>(64 * 64);

    Tiles() {
        *ground_cells = cells;
        *tile_frames = make<TileFrame>(40);
        for (u32 i = 0; i < 40; ++i) (*tile_frames)[i].uv_a = u16(i);
        *tile_animations = animations;
        *tile_animation_count = 0;
    }

    TileAnimation& animate(u32 column, u32 row, u32 frames = 3, u16 flags = kTileRepeats) {
        TileAnimation& tile = animations[*tile_animation_count];
        *tile_animation_count += 1;
        tile.cell = u16(row << 6 | column);
        tile.frame_time = 1;
        tile.pause = 5;
        tile.flags = flags;
        tile.frames = u16(frames);
        tile.first_frame = 10;
        cells[tile.cell].flags = kCellIsAnimated;
        return tile;
    }
    // What the first tile shows, a digit a frame.
    std::string run(u32 steps) {
        std::string shown;
        for (u32 i = 0; i < steps; ++i) {
            eng_tiles_update();
            shown += char('0' + cells[animations->cell].uv_a - 10);
        }
        return shown;
    }
};

TEST_F(Tiles, RunAsTheirFlagsSay) {
    const struct {
        u16 flags;
        const char* shown;
    } cases[] = {
        {kTileRepeats, "0000000112200000001122"},
        {kTileRepeats | kTileSwings, "1100111111122110011111112211"},
        {0, "222222"},
    };
    for (const auto& [flags, shown] : cases) {
        *tile_animation_count = 0;
        animate(5, 7, 3, flags).state = 0;
        EXPECT_EQ(run(u32(std::strlen(shown))), shown) << flags;
    }
    EXPECT_FALSE(cells[animations->cell].flags & kCellIsAnimated) << "ended for good";

    *tile_animations = {};
    eng_tiles_update();  // a count without a table
}

TEST_F(Tiles, OfABaseTakeTheColoursOfItsSide) {
    const Ptr<TeamBase> base = make<TeamBase>();
    base->grid_x = s16(10 * 512 - 0x4000);
    base->grid_z = s16(20 * 512 - 0x4000);
    animate(11, 21).first_frame = 0;
    animate(12, 20).first_frame = 3;
    animate(9, 20).first_frame = 6;
    *tile_clut = 0x7800;
    eng_tiles_set_side(base, 2);
    for (u32 i = 0; i < 9; ++i) EXPECT_EQ((*tile_frames)[i].clut, i < 3 ? 0x7880 : 0) << i;
}

TEST_F(Tiles, GlowOnlyWhereHotGroundIsInView) {
    constexpr u32 kSector = 37;  // column 5, row 4
    const Ptr<Ram<u8>> kinds = make<Ram<u8>>(128 * 128);
    *ground_kind_map = kinds;
    *ground_vertices = make<GroundVertex>(65 * 65);
    for (u32 i = 0; i < 16 * 16; ++i) kinds[(4 * 16 + i / 16) * 128 + 5 * 16 + i % 16] = 4;
    const auto numbers_drawn = [&](u32 sector) {
        for (u32 half = 0; half < 2; ++half)
            drawn_view->visible_sectors[half] = sector / 32 == half ? 1u << sector % 32 : 0;
        sdk_srand(7);
        eng_ground_throw_sparks(cpu);
        const u32 next = sdk_rand();
        sdk_srand(7);
        u32 count = 0;
        while (sdk_rand() != next) ++count;
        return count;
    };
    EXPECT_EQ(numbers_drawn(64), 0u) << "nothing is in view";
    EXPECT_EQ(numbers_drawn(5), 3u);
    EXPECT_GE(numbers_drawn(kSector), 11u);
}

struct Regions : Tiles {
    const Ptr<CellRegionRow> row = make<CellRegionRow>();

    Regions() {
        eng_cell_regions_init(1);
        eng_cell_regions_create(1);
    }
    Ptr<CellRegion> region(std::initializer_list<u32> numbers) {
        disc_words(row.address, numbers);
        const Ptr<CellRegion> region = eng_cell_region_reset(eng_cell_region_alloc());
        eng_cell_region_setup(region, row);
        return region;
    }
};

TEST_F(Regions, RunTheNearestTilesThereAndBack) {
    animate(11, 56);  // beside the first cell, but no cell of its own
    animate(10, 57);
    const Ptr<CellRegion> made = region({10, 5, 2, 3, 5, 2, 2, 5});
    ASSERT_EQ(made->count, 6u);
    for (const auto& [i, column, line, tile] :
         {std::tuple(0u, 10u, 56u, 0u), {1, 10, 57, 1}, {3, 11, 56, 0}, {5, 11, 58, 1}}) {
        EXPECT_EQ(made->cells[i].cell, line << 6 | column);
        EXPECT_EQ(made->cells[i].animation, animations + tile) << i;
    }
    TileAnimation& tile = animations[0];
    EXPECT_EQ(tile.state, 0x4500);
    EXPECT_EQ(tile.frames, 4);
    EXPECT_EQ(tile.first_frame, 15u);

    tile.state = 0xBF12;
    eng_cell_region_toggle(made);
    EXPECT_EQ(tile.state, 0x8212);
    EXPECT_EQ(tile.first_frame, 12u);
    eng_cell_region_toggle(made);
    EXPECT_EQ(tile.first_frame, 15u);
    EXPECT_FALSE(eng_cell_region_alloc()) << "the level has one";
}

TEST_F(Regions, HaveAtMostSixteenCells) {
    const Ptr<CellRegion> made = region({0, 0, 0xFFFFFFFF, 5, 0, 1, 1, 0});
    EXPECT_EQ(made->count, 16u);
    EXPECT_FALSE(made->cells[0].animation) << "the level has no animated tiles";
    eng_cell_region_setup(eng_cell_region_reset(made), row);
    EXPECT_EQ(made->cells[0].cell, 59u << 6) << "the script stays as it is";
    row->height = 0;
    eng_cell_region_setup(eng_cell_region_reset(made), row);
    EXPECT_EQ(made->count, 0u);
}

}  // namespace
