/*
 * Draws sectors, single nodes and whole models, and checks the packets as well as what is left in
 * the GTE and in the nodes. Drawers hand on a set of bits that says which GTE registers they
 * changed, so that the next one can restore what it needs. Tests that draw twice therefore restore
 * the view in between, or plant a value in a register and see whether it survives.
 */
#include "battle/drawing/scene.h"

#include "tests/recompiled/drawing_fixture.h"

namespace {

struct Scene : DrawingFixture {
    const Ptr<Transform> matrix = make<Transform>();
    const Ptr<RotationMatrix> object_lights = make<RotationMatrix>();
    const Ptr<Placement> place = make<Placement>();

    Scene() {
        matrix->rotation.set_identity();
        matrix->z = 700;
        place->position.set(0, 0, 700);
        place->matrix.set_identity();
        // A node's flash counts from 1 into these colours: 2 picks the second, 0x22, which the
        // first packet of a flashing node must show.
        disc_values(Ptr<Ram<u32>>{0x800BA680}, {0x000011, 0x000022});
        cluts->id = 0x7FC0;
    }
};

// --- Sector by sector --------------------------------------------------------------------------------

std::vector<std::pair<Ptr<WorldObject>, u32>> drawer_calls;
// Answers with one more than it was told, so the recorded calls show whether the answer of one
// call reaches the next.
u32 draw_list(Ptr<WorldObject> first, u32 changed) {
    drawer_calls.emplace_back(first, changed);
    return changed + 1;
}
// Gives draw_list an address in the program's memory, which the table of drawers needs, as it
// holds addresses rather than host pointers.
const TranslatedFunctions functions(kMain, {{0x80017A00, translated<draw_list>}});

TEST_F(Scene, EachDrawerIsToldWhatTheLastOneChanged) {
    disc_words(0x800BA654 + 4 * kCategoryCrate, {address_of<draw_list>(), 0});
    // One bit for each sector, 32 to a word: these are sectors 3 and 4, and bit 31 of the second
    // word is sector 63. Sector 5 stays dark, so its crate must not be drawn.
    drawn_view->visible_sectors[0] = 1 << 3 | 1 << 4;
    drawn_view->visible_sectors[1] = 1u << 31;
    const Ptr<WorldObject> near = make_object(kCategoryCrate), far = make_object(kCategoryCrate);
    sectors[3].first[kCategoryCrate] = near;
    sectors[5].first[kCategoryCrate] = make_object(kCategoryCrate);  // out of sight
    sectors[63].first[kCategoryCrate] = far;
    sectors[3].first[kCategoryMapObject] = near;
    gte_write_control(kGteTranslation, 5);
    drawer_calls.clear();
    eng_draw_sector_lists(cpu, u16(~(1 << kCategoryUnit)));
    EXPECT_EQ(drawer_calls, (decltype(drawer_calls){{near, 0}, {far, 1}}));
    EXPECT_EQ(gte_read_control(kGteTranslation), 0u);
}

// --- Models ------------------------------------------------------------------------------------------

TEST_F(Scene, NodesFlashOnce) {
    const Ptr<ModelPart> part = model_part(make_model(1));
    const Ptr<ModelNode> node = part->nodes;
    node->palette = 0x7B40;
    node->flash = 2;
    const auto look = [&] {
        return drawn([&] { eng_node_draw(cpu, part, node, {}, kModelIsFlat, matrix, object_lights); }).at(0);
    };
    // The order matters: the first look uses up the flash, and the second shows the node's own
    // colour and palette again.
    const Packet flashing = look();
    EXPECT_EQ(flashing[1], 0x2C000022u);
    EXPECT_EQ(flashing[3] >> 16, 0x7FC0u);
    const Packet plain = look();
    EXPECT_EQ(plain[1], 0x2C808080u);
    EXPECT_EQ(plain[3] >> 16, 0x7B40u);

    const Ptr<Ram<u32>> commands = node->commands;
    *commands = 0;
    // With no commands the node has nothing to draw, so the flash must wait for a later drawing
    // and the planted translation of 5 must stay.
    node->flash = 2;
    gte_write_control(kGteTranslation, 5);
    eng_node_draw(cpu, part, node, {}, kModelIsLit, matrix, object_lights);
    EXPECT_EQ(node->flash, 2) << "an empty node changes nothing";
    EXPECT_EQ(gte_read_control(kGteTranslation), 5u);
}

TEST_F(Scene, ModelsLean) {
    const Ptr<ModelPart> part = model_part(make_model(1));
    const auto left_side = [&](s16 lean_x, s16 up) {
        gte_restore_view(kAllChanged);
        place->position.y = up;
        const auto list = drawn([&] { eng_model_draw_at_object(cpu, part, place, {}, kModelIsFlat, lean_x, 0); });
        return std::pair(s16(list.back()[2]), s16(list.back()[6]));  // upper and lower corner
    };
    const auto [upper, lower] = left_side(0, 0);
    EXPECT_EQ(upper, lower);
    const auto [leaning_upper, leaning_lower] = left_side(4096, 0);
    // A lean of 4096 moves x by as much as the height: the corner 50 above the middle goes 50 to
    // the left, the one below 50 to the right. The front side is at depth 700 - 50 = 650.
    EXPECT_NEAR(leaning_upper, upper - 50 * kDistance / 650, 1);
    EXPECT_NEAR(leaning_lower, lower + 50 * kDistance / 650, 1);
}

TEST_F(Scene, ModelsTurnByAnglesOrByTheirMatrix) {
    const Ptr<ModelPart> part = model_part(make_model(2));
    const Ptr<Point> angles = make<Point>(), position = make<Point>();
    angles->set(0, 700, 0);
    position->set(50, -30, 900);
    place->position.set(50, -30, 900);
    eng_matrix_turn_zyx(angles, FIELD(place, matrix));
    // Word 0 links a packet to another, which differs between two drawings of the same picture.
    // Its top byte still serves as the length.
    const auto words = [](const std::vector<Packet>& list) {
        std::vector<u32> all;
        for (const Packet packet : list)
            for (u32 i = 1; i <= packet[0] >> 24; ++i) all.push_back(packet[i]);
        return all;
    };
    for (const auto& [mode, expected] : {std::pair(kModelIsFlat, 5u), std::pair(kModelIsLit, 7u)}) {
        u32 changed = 0, changed_too = 0;
        // Both ways of drawing must start from the same camera, as each leaves its own matrix in
        // the GTE.
        gte_restore_view(kAllChanged);
        const auto turned =
            words(drawn([&] { changed = eng_model_draw_at_angles(cpu, part, angles, position, mode); }));
        gte_restore_view(kAllChanged);
        const auto composed =
            words(drawn([&] { changed_too = eng_model_draw_at_object(cpu, part, place, {}, mode, 0, 0); }));
        EXPECT_FALSE(turned.empty());
        EXPECT_EQ(turned, composed);
        EXPECT_EQ(changed, expected);
        EXPECT_EQ(changed_too, expected);
    }
}

}  // namespace
