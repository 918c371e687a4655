// The animated tiles of a base go along to an added one, which shows them in its own colour.
#include "additions/six/six_level.h"
#include "additions/six/six_players.h"
#include "battle/blocks/bases.h"
#include "battle/ground/tiles.h"
#include "game_hooks.h"
#include "tests/recompiled/game_fixture.h"

namespace {

struct AddedTiles : GameFixture {
    static constexpr u32 kFirst = 20 * 64 + 10, kAdded = 30 * 64 + 40;  // cells

    AddedTiles() {
        *ground_cells = Ptr<GroundCell>{0x80400000};
        *tile_animations = Ptr<TileAnimation>{0x80420000};
        *tile_frames = Ptr<TileFrame>{0x80430004};  // the heap knows only words
        six_players = {.online = 2};
        six_level = {.own_bases = {base_on(kFirst)}, .adds_bases = true, .bases = {base_on(kFirst), base_on(kAdded)}};
        six_level.house.fill(-1);
        for (u32 i = 0; i < 4; ++i) animate(kFirst + i % 2 + 64 * (i / 2), 3);
    }
    ~AddedTiles() override {
        six_level = {};
        six_players = {};
    }
    static Place base_on(u32 cell) {
        return {s32(cell % 64) * 512 - 0x4000 + 256, s32(cell / 64) * 512 - 0x4000 + 256};
    }
    static void animate(u32 cell, u16 frames) {
        TileAnimation& tile = (*tile_animations)[*tile_animation_count];
        tile.cell = u16(cell);
        tile.frames = frames;
        tile.first_frame = 3 * *tile_animation_count;
        for (u32 frame = 0; frame < frames; ++frame) (*tile_frames)[tile.first_frame + frame].uv_a = u16(cell + frame);
        *tile_animation_count += 1;
    }
    static void place_bases() {
        const Ptr<BaseSiteList> sites{0x80440000};
        sites->count = 1;
        six_place_bases(sites);
    }
};

TEST_F(AddedTiles, AreCopiedWithTheirFrames) {
    place_bases();
    ASSERT_EQ(*tile_animation_count, 8u);
    for (u32 i = 0; i < 4; ++i) {
        const TileAnimation &from = (*tile_animations)[i], &to = (*tile_animations)[4 + i];
        EXPECT_EQ(to.cell, kAdded + i % 2 + 64 * (i / 2));
        for (u32 frame = 0; frame < 3; ++frame)
            EXPECT_EQ((*tile_frames)[to.first_frame + frame].uv_a, from.cell + frame);
    }
    const Ptr<TeamBase> base = bases + 1;
    base->grid_x = s16(six_level.bases[1].x);
    base->grid_z = s16(six_level.bases[1].z);
    eng_tiles_set_side(base, 5);
    EXPECT_EQ((*tile_frames)[(*tile_animations)[7].first_frame].clut, 5 * 64);
    EXPECT_EQ((*tile_frames)[(*tile_animations)[0].first_frame].clut, 0);
}

TEST_F(AddedTiles, StayWhereTheLevelHasItsOwn) {
    animate(kAdded, 2);
    place_bases();
    EXPECT_EQ(*tile_animation_count, 8u) << "three of four";
}

}  // namespace
