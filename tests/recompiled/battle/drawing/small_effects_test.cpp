/*
 * Builds waves, beams, debris and markers, sets their age by hand and checks the packets drawn for
 * that moment. Most tests share the first slot of the pool of small effects, so each new
 * construction replaces the effect before it. No effect is stepped: what is drawn follows from its
 * kind, age, size and points. Expected places come from the perspective 512 / depth around the
 * middle of the screen, at 160, 120.
 */
#include "battle/drawing/small_effects.h"
#include "battle/effects/markers.h"
#include "battle/effects/small_effects.h"
#include "sdk/drawing/geometry.h"
#include "tests/recompiled/drawing_fixture.h"

#include <array>

namespace {

struct EffectDrawing : DrawingFixture {
    const Ptr<SmallEffect> effect = small_effects;
    const Ptr<Point> place = make<Point>(), end = make<Point>();

    EffectDrawing() {
        // All sectors are in sight, since an effect in a hidden sector draws nothing, as the end
        // of the debris test shows.
        drawn_view->visible_sectors[0] = drawn_view->visible_sectors[1] = ~0u;
        place->set(0, 0, 2000);
        end->set(0, 0, 2000);
    }
    std::vector<Packet> draw() {
        return drawn([&] { small_effect_draw(cpu, effect); });
    }
    // Of quads with a drawing mode and a colour for each corner
    static s32 x(Packet packet, u32 corner) { return s16(packet[3 + 2 * corner]); }
    // The corner farthest to the right, which for a ring around the middle of the screen gives its
    // outer radius.
    static s32 widest(const std::vector<Packet>& packets) {
        s32 most = 0;
        for (const Packet packet : packets)
            for (u32 corner = 0; corner < 4; ++corner) most = std::max(most, x(packet, corner));
        return most;
    }
    std::vector<Packet> wave(u16 kind, u16 age, u16 size) {
        eng_wave_construct(effect, kind, place, size, 0);
        effect->age = age;
        return draw();
    }
    std::vector<Packet> beam(u16 kind, u16 age) {
        const Ptr<Beam> made = eng_beam_construct(effect, place, end, 100, kind, false);
        made->age = age;
        return draw();
    }
};

// --- Rings and shock waves ---------------------------------------------------------------------------

TEST_F(EffectDrawing, WavesGrowByTheirKinds) {
    // Turns a radius in the world into the expected x at depth 2000 and allows one pixel for
    // rounding.
    const auto reaches = [&](const std::vector<Packet>& ring, s32 radius) {
        return std::abs(widest(ring) - (kWidth / 2 + radius * kDistance / 2000)) <= 1;
    };
    // The radius is a share of the size in 256ths that grows with age: 750 * 122 / 256 is 357 at
    // age 3, and 147 makes it 430 at age 5.
    EXPECT_TRUE(reaches(wave(kWaveOfBlast, 3, 750), 750 * 122 >> 8)) << "only a disc yet";
    EXPECT_TRUE(reaches(wave(kWaveOfBlast, 5, 750), 750 * 147 >> 8)) << "and a ring around it";
    // A size of 0 still gives 492 here and 266 for the green ring, so these radii do not come from
    // the size.
    EXPECT_TRUE(reaches(wave(kWaveIsRing, 0, 0), 492));
    EXPECT_TRUE(reaches(wave(kWaveIsGreenRing, 2, 0), 266));
    EXPECT_TRUE(reaches(wave(kWaveDrawsIn, 24, 300), 300));
    EXPECT_TRUE(wave(kWaveOfBlast, 20, 750).empty());
    EXPECT_FALSE(wave(kWaveOfBlast, 20, 772).empty()) << "large ones run along the ground";
    EXPECT_FALSE(wave(kWaveIsRainbow, 20, 300).empty());

    const auto blast = wave(kWaveOfBlast, 0, 400), cold = wave(kWaveOfColdBlast, 0, 400);
    // Swaps the lowest and the third byte, red and blue, and keeps green: 0x112233 becomes
    // 0x332211.
    const u32 outer = blast[0][6], exchanged = (outer & 0xFF00) | (outer & 0xFF) << 16 | outer >> 16;
    EXPECT_EQ(cold[0][6], exchanged);
}

TEST_F(EffectDrawing, DomesStandWhereTheyStood) {
    // This is 8 away from the lowest s16, so moving the position itself up by the height of the
    // dome would wrap. After drawing it has to be what it was.
    place->y = -32760;
    wave(kWaveIsDome, 5, 4000);
    EXPECT_EQ(effect->position.y, -32760);
    place->y = 0;
    const auto dome = wave(kWaveIsDome, 0, 400);
    EXPECT_GT(dome.size(), 8u);
    for (const Packet packet : dome) EXPECT_EQ(packet[4], 0xFFFFFFu);
}

TEST_F(EffectDrawing, RipplesGlowAtTheBorderAndOnTheGround) {
    const auto look = [&](u16 plane, bool is_tutorial) {
        match_settings->is_tutorial = is_tutorial;
        place->y = -500;
        eng_ripple_construct(effect, place, 800, plane);
        effect->age = 2;
        const Packet packet = draw().at(0);
        return std::pair<u32, u32>{packet[1], packet[6]};
    };
    // 0xE1000240 subtracts from the picture and 0xE1000220 adds to it. Taking away green (0xCF00)
    // leaves a magenta tint, while the tutorial adds magenta (0x680068) directly.
    EXPECT_EQ(look(0, false), (std::pair<u32, u32>{0xE1000240, 0xCF00}));
    EXPECT_EQ(look(0, true), (std::pair<u32, u32>{0xE1000220, 0x680068}));
    place->z = 2100;
    EXPECT_EQ(look(2, false), (std::pair<u32, u32>{0xE1000220, 0x686868}));
}

// --- Beams -------------------------------------------------------------------------------------------

TEST_F(EffectDrawing, BeamsAreStripsOfJoinedParts) {
    // 500 * 512 / 2000 is 128, so the beam runs from x = 32 to x = 288.
    place->set(-500, 0, 2000);
    end->set(500, 0, 2000);
    for (u16 kind = 0; kind < 10; ++kind) EXPECT_TRUE(beam(kind, 0).empty()) << kind;

    const auto straight = beam(kBeamIsStraight, 1);
    ASSERT_EQ(straight.size(), 2u) << "two halves";
    EXPECT_EQ(straight[0][2], 0x3AFF8F6Fu);
    EXPECT_EQ(straight[0][6], 0xFF0000u);
    EXPECT_NEAR(x(straight[0], 0), 32, 1);
    EXPECT_NEAR(x(straight[0], 1), 288, 1);

    auto wave = beam(kBeamWaves, 3);
    ASSERT_EQ(wave.size(), 18u);
    const auto has_end = [&](u32 start, u32 word) {
        return std::ranges::any_of(wave, [&](Packet packet) { return packet[word] == start; });
    };
    // Each part has to start where another one ends, both along the middle and along the edge, or
    // gaps would show in the wave. The part at the start, at about 32, has none before it and is
    // skipped.
    for (const Packet packet : wave) {
        if (x(packet, 0) < 40) continue;  // the first part
        EXPECT_TRUE(has_end(packet[3], 5)) << "of the middle";
        EXPECT_TRUE(has_end(packet[7], 9)) << "of the edge";
    }
    const auto flash = beam(0, 1);
    ASSERT_EQ(flash.size(), 1u) << "of one colour";
    EXPECT_EQ(flash[0][1], 0xE1000260u);
    EXPECT_EQ(flash[0][2] >> 24, 0x38u);
    // The same flash is opaque (0x38) at age 1 and translucent (0x3A) at age 2.
    EXPECT_EQ(beam(0, 2)[0][2] >> 24, 0x3Au);
    EXPECT_EQ(beam(kBeamRuns, 5).size(), 2 * 7u) << "it leaves its start";
}

TEST_F(EffectDrawing, LightningKeepsItsShapeAndMeetsItsEnd) {
    const auto shape = [&] {
        std::vector<u32> vertices;
        for (const Packet packet : draw()) vertices.push_back(packet[5]);
        return vertices;
    };
    place->set(-1000, 0, 3000);
    end->set(900, 100, 2500);
    beam(kBeamStrikes, 1);
    const auto first = shape();
    ASSERT_EQ(first.size(), 6u);
    // Drawing again must give the same bends, so they cannot come from a random generator that
    // runs on between frames.
    EXPECT_EQ(shape(), first);
    EXPECT_EQ(first.back(), u32(140 << 16 | 344)) << "120 + 100 * 512 / 2500";
    // The spare field of the starting point is no coordinate, yet it changes the bends: the shape
    // depends on it.
    place->rest = 77;
    beam(kBeamStrikes, 1);
    EXPECT_NE(shape(), first);

    // With true as the last argument the beam keeps looking at its starting point, so moving place
    // after the construction moves the beam: 160 - 500 * 512 / 3000 is 75.
    const Ptr<Beam> following = eng_beam_construct(effect, place, end, 100, kBeamIsStraight, true);
    following->age = 1;
    place->x = -500;
    EXPECT_NEAR(x(draw().at(0), 0), 160 - 500 * 512 / 3000, 1);
}

// --- Debris ------------------------------------------------------------------------------------------

TEST_F(EffectDrawing, DebrisTumblesInFrontOfItsTrail) {
    textures[0].place.set(640, 0, 8, 32);
    const Ptr<Debris> debris = eng_debris_construct(effect, place, 0x804020);
    debris->velocity.set(100, 0, 0);
    u32 seen = 0;
    for (u16 age = 0; age < 64; ++age) {
        debris->age = age;
        u32 faces = 0, lights = 0;
        // Splinter faces are opaque shaded triangles (0x30); whatever else is drawn belongs to the
        // trail, which gains a light with each step of age up to five.
        for (const Packet packet : draw()) ++(packet[1] >> 24 == 0x30 ? faces : lights);
        EXPECT_EQ(lights, std::min<u32>(age, 5));
        EXPECT_LE(faces, 1u) << age << ": a splinter's other side is turned away";
        seen += faces;
    }
    EXPECT_GT(seen, 60u);
    // Control registers 0 to 7 hold the GTE's rotation and translation, which the tumbling
    // splinter replaces while it is drawn.
    for (u32 i = 0; i < 8; ++i)
        EXPECT_EQ(gte_read_control(i), Ptr<Ram<u32>>{FIELD(drawn_view, camera).address}[i]) << "the camera is back";
    drawn_view->visible_sectors[0] = drawn_view->visible_sectors[1] = 0;
    EXPECT_TRUE(draw().empty());
}

// --- On the screen -----------------------------------------------------------------------------------

TEST_F(EffectDrawing, IconsStandInABubble) {
    const Ptr<NamedTexture> texture = textures + 50u;
    texture->place.set(704, 32, 16, 64);
    texture->page = 11;
    *marker_texture = texture;
    const Ptr<Unit> unit = make_unit();
    const Ptr<Effect> element = make<ObjectMarker>();
    const Ptr<ObjectMarker> marker = eng_object_marker_construct(cpu, element, {}, place, 1, unit, 0, -11);
    marker->position.set(0, 0, 2000);
    const auto list = drawn([&] { effect_draw(cpu, marker); });
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(list[0][1], 0x2E808080u) << "first the bubble";
    // Texels of the first and last corner, v above u: 0x2020 to 0x3F3F covers 32 by 32. The icon's
    // 0x4020 to 0x5F2F is 16 wide and 32 high.
    EXPECT_EQ(list[0][3] & 0xFFFF, 0x2020u);
    EXPECT_EQ(list[0][9], 0x3F3Fu);
    EXPECT_EQ(list[1][1], 0x2C808080u);
    EXPECT_EQ(list[1][3] & 0xFFFF, 0x4020u) << "the third in the third row";
    EXPECT_EQ(list[1][9], 0x5F2Fu) << "which is twice as high as others";
}

TEST_F(EffectDrawing, RingsOfLessonsLieOnTheScreen) {
    sys_frame_clear_ot(cpu);
    const u32 before = current_frame().packets;
    eng_screen_ring_draw(300, 550, 0x11, 0x22, 0, 2, 160, 120);
    EXPECT_EQ(current_frame().packets - before, 16u);
    // Packets are put in at the head of the list, so the head is the last one drawn. Following the
    // 24-bit links 15 times leads to the first of the 16.
    const Packet last{current_frame().list[0] & 0xFFFFFF};
    Packet first = last;
    for (u32 i = 0; i < 15; ++i) first = {first[0] & 0xFFFFFF};
    EXPECT_EQ(first[1], 0xE1000240u);
    // The ring reaches half of the given numbers from its middle: 120 + 300 / 2 is 270 and 120 +
    // 550 / 2 is 395.
    EXPECT_EQ(first[3], u32(270 << 16 | 160));
    EXPECT_EQ(first[7], u32(395 << 16 | 160));
}

}  // namespace
