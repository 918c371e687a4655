/*
 * Draws billboards, sprites of effects, shadows, streaks and shots, and compares their corners,
 * texels, colours and depths with numbers worked out by hand. The fixture describes one texture
 * and its palette, which the sprites refer to by number. Shots reuse that fixture but go through
 * their drawer by address, because its answer about changed GTE registers is checked too. Several
 * tests alter one object step by step, so later expectations rest on the settings made before.
 */
#include "battle/drawing/sprites.h"

#include "battle/drawing/polygons.h"
#include "battle/effects/effects.h"
#include "tests/recompiled/drawing_fixture.h"

namespace {

struct Sprites : DrawingFixture {
    const Ptr<Point> place = make<Point>();

    Sprites() {
        place->set(0, 0, 2000);
        NamedTexture& spot = textures[kSpotTexture];
        spot.place.set(656, 40, 8, 32);
        spot.page = 10;
        spot.clut = 2;
        cluts[2].id = 0x7B40;
    }
    // Both halves are signed, as corners may lie to the left of the screen or above it.
    static std::pair<s32, s32> corner(Packet packet, u32 i) {
        const u32 word = packet[2 + 2 * i];
        return {s16(word), s16(word >> 16)};
    }
    using Corners = std::vector<std::pair<s32, s32>>;
    static Corners corners(Packet packet) {
        return {corner(packet, 0), corner(packet, 1), corner(packet, 2), corner(packet, 3)};
    }
};

TEST_F(Sprites, FaceTheCameraWithTheirTexture) {
    // The sprite is drawn half its size nearer than its place, at depth 1800, which gives both the
    // slot 1800 / 16 and the width. It is half as high as wide: 56 to each side and 28 up and
    // down.
    const auto list = drawn([&] { eng_draw_billboard(place, 400, kSpotTexture, kBlendAdd, 0x102030); });
    ASSERT_EQ(list.size(), 1u);
    const Packet packet = list[0];
    EXPECT_EQ(packet[0] >> 24, 9u);
    EXPECT_EQ(packet[1], 0x2E102030u);
    EXPECT_EQ(corners(packet), (Corners{{104, 92}, {216, 92}, {104, 148}, {216, 148}})) << "400 * 512 / 3600 is 56";
    EXPECT_EQ(packet[3], 0x7B402840u) << "palette, and texels 64, 40";
    // Texels 95, 40 with the page above them: 8 words of four texels are 32 wide, so 64 runs to
    // 95. Blending adds 0x20 to the page, which is 0x20A for the opaque sprite below.
    EXPECT_EQ(packet[5], 0x022A285Fu);
    EXPECT_EQ(packet[7], 0x4740u);
    EXPECT_EQ(packet[9], 0x475Fu);
    EXPECT_EQ(ordering_table->slots[1800 / 16].first, packet);

    const auto opaque = drawn([&] { eng_draw_flat_billboard(place, 400, kSpotTexture, kOpaque, 0x102030); });
    EXPECT_EQ(corners(opaque.at(0)), (Corners{{96, 120}, {224, 120}, {96, 152}, {224, 152}}));
    EXPECT_EQ(opaque[0][1], 0x2C102030u);
    EXPECT_EQ(opaque[0][5] >> 16, 0x20Au);

    const auto screen = drawn([&] { eng_draw_screen_sprite(20, 30, 7, kSpotTexture, kOpaque, 0); });
    // 7 to each side of x = 20, but just 7 high in all, starting at 30 - 7 / 2 = 27.
    EXPECT_EQ(corners(screen.at(0)), (Corners{{13, 27}, {27, 27}, {13, 34}, {27, 34}}));
    EXPECT_EQ(ordering_table->slots[0].first, screen[0]);
}

TEST_F(Sprites, AreDrawnBetweenTwoDepthsAndOnTheScreen) {
    const auto count = [&](s32 x, s32 z) {
        place->set(s16(x), 0, s16(z));
        return drawn([&] { eng_draw_billboard(place, 20, kSpotTexture, kBlendAdd, 0); }).size();
    };
    // A size of 20 brings the sprite 10 nearer, so 510 is drawn at depth 500, the nearest that is
    // allowed.
    for (const auto& [depth, drawn] : {std::pair(509, 0u), std::pair(510, 1u)}) EXPECT_EQ(count(0, depth), drawn);
    EXPECT_EQ(count(-400, 1000), 0u);
    // The middle is at 160 - 312 * 512 / 990, just left of the screen, and the half width of 5
    // brings the right side in. At -400 the middle is at about -46, too far out.
    EXPECT_EQ(count(-312, 1000), 1u) << "its right side is on the screen";
}

TEST_F(Sprites, OfEffectsTurn) {
    const Ptr<Effect> effect = make<Effect>();
    effect->position.set(0, 0, 2000);
    effect->size = 800;
    effect->sprite = kSpotTexture;
    effect->command = 0x2E;
    const auto look = [&](u16 rotation, u8 flags) {
        effect->rotation = rotation;
        effect->flags = flags;
        return corners(drawn([&] { eng_effect_draw_sprite(effect); }).at(0));
    };
    const Corners upright{{58, 53}, {262, 53}, {58, 187}, {262, 187}};  // 102 each way, and two thirds of that
    EXPECT_EQ(look(0, 0), upright);
    EXPECT_EQ(look(4096, kEffectTurnsAboutCentre), upright);
    // 4096 is a full turn, so the sprite is upright again, but without the flag it turns about the
    // middle of its lower edge. That edge comes to lie on the place at y = 120, while a rotation
    // of 0 centres the sprite there.
    EXPECT_EQ(look(4096, 0), (Corners{{58, -14}, {262, -14}, {58, 120}, {262, 120}})) << "on the middle of its base";
    EXPECT_EQ(look(2048, 0), (Corners{{262, 255}, {58, 255}, {262, 120}, {58, 120}})) << "upside down";
    effect->shift_x = 1000;
    EXPECT_EQ(look(0, 0)[0].first, 58 + 256);
}

TEST_F(Sprites, ShadowsFadeWithTheHeight) {
    // Gives the red part of the shadow's colour, or -1 if no shadow was drawn. y points down, so a
    // height is a negative y.
    const auto darkness = [&](s32 height, auto draw) {
        place->set(0, s16(-height), 2000);
        const auto list = drawn([&] { draw(); });
        return list.empty() ? -1 : s32(list[0][1] & 0xFF);
    };
    const auto shadow = [&] { eng_draw_shadow(cpu, place, 250, false); };
    // Up to a height of 200 the shadow has its full 40, then it loses 1 for each 64: 264 gives 39
    // and 2823 gives 0. At 2824 the result would be -1, and nothing is drawn.
    for (const auto& [height, expected] : {std::pair(-1, -1), std::pair(0, 40), std::pair(200, 40), std::pair(264, 39),
                                           std::pair(2823, 0), std::pair(2824, -1)})
        EXPECT_EQ(darkness(height, shadow), expected) << height;
    EXPECT_EQ(darkness(-500, [&] { eng_draw_shadow(cpu, place, 250, true); }), 12);
    const auto paler = [&] { eng_draw_map_object_shadow(cpu, place, 250); };
    // These shadows first grow with the height, by (height - 19) / 2: 21 gives 1 and 99 gives the
    // full 40. Higher up they fade like the others, with 39 at 264.
    for (const auto& [height, expected] :
         {std::pair(18, -1), std::pair(19, 0), std::pair(21, 1), std::pair(99, 40), std::pair(264, 39)})
        EXPECT_EQ(darkness(height, paler), expected) << height;
}

// --- Shots -------------------------------------------------------------------------------------------

TEST_F(Sprites, StreaksAreKitesOfLight) {
    const Ptr<Point> direction = make<Point>();
    // The direction counts in sixteenths: this moves the head by 100, which is 25 pixels at depth
    // 2000.
    direction->set(16 * 100, 0, 0);
    const auto list = drawn([&] { eng_draw_streak(place, direction, 18); });
    ASSERT_EQ(list.size(), 4u);
    const Packet last = list[0];  // added last: to the other side and to the tail
    EXPECT_EQ(last[1], 0xE1000220u);
    EXPECT_EQ(last[2], 0x32FFFFFFu);
    EXPECT_EQ(last[3], u32(packet_pair(160 + 25, 120))) << "the head";
    EXPECT_EQ(last[4], 0x00FF00u);
    EXPECT_EQ(last[5], u32(packet_pair(185, 120 - 14))) << "28 wide";
    EXPECT_EQ(last[7], u32(packet_pair(134 - 28, 121))) << "x below 0 carries into y";

    for (const auto& [depth, count] :
         {std::pair(469, 0u), std::pair(470, 4u), std::pair(32734, 4u), std::pair(32735, 0u)}) {
        place->z = s16(depth);
        EXPECT_EQ(drawn([&] { eng_draw_streak(place, direction, 41); }).size(), count) << depth;
    }
}

struct Shots : Sprites {
    const Ptr<Shot> shot = make<Shot>();
    const Ptr<ShotType> numbers = make<ShotType>();

    Shots() {
        shot->type = numbers;
        shot->object_flags = kObjectIsDrawn;
        shot->position.set(0, 0, 700);
        shot->previous_position.set(0, 0, 800);
        shot->matrix.set_identity();
    }
    std::vector<Packet> look(u32 changed = 0) {
        return drawn([&] { now_changed = call_at<u32>(cpu, 0x80098088, shot, changed); });
    }
    u32 now_changed = 0;
};

TEST_F(Shots, AreStreaksModelsOrLines) {
    numbers->number = 63;
    EXPECT_EQ(look(kLightsChanged).size(), 4u);
    // A streak leaves the GTE's state as it was told, so the bits come back unchanged.
    EXPECT_EQ(now_changed, u32(kLightsChanged));

    numbers->number = 3;
    shot->flags = kShotGlows;
    const auto line = look(kAllChanged);
    ASSERT_EQ(line.size(), 2u);
    // The line needs the camera, so it restores all that had changed and can report nothing left
    // to restore.
    EXPECT_EQ(now_changed, 0u);
    EXPECT_EQ(line[1][1], 0x50000080u) << "before everything else";

    shot->model = make_model(1);
    numbers->palette_shift = -3;
    const Ptr<ModelNode> node = model_part(shot->model)->nodes;
    node->shifts_palette = 1;
    node->palette = 0x7B40;
    const auto model = look();
    EXPECT_EQ(now_changed, u32(kRotationChanged | kTranslationChanged));
    ASSERT_EQ(model.size(), 2u) << "the glow, and its front";
    // A palette's number has its row in units of 64, so a shift of -3 goes three rows up. The node
    // itself keeps its number, as the next check shows.
    EXPECT_EQ(model[1][3] >> 16, 0x7B40u - 3 * 64);
    EXPECT_EQ(node->palette, 0x7B40);

    // A shot that is not drawn has to hand on the bits it was given, or the next drawer would not
    // know about the lights.
    shot->object_flags = 0;
    EXPECT_TRUE(look(kLightsChanged).empty());
    EXPECT_EQ(now_changed, u32(kLightsChanged));
}

}  // namespace
