// Beams against a plain version of their drawing, number by number and in one piece.
#include "battle/effects/small_effects.h"
#include "battle/match/match.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "tests/recompiled/drawing_fixture.h"

#include <array>

namespace {

using Words = std::array<u32, 9>;
using Numbers = std::array<s32, 3>;

// Holds the plain version. draw_plainly() works out a beam's quads from its fields, the view in
// the GTE and tables in memory, and leaves them in expected in the order in which the ordering
// table would give them. The test then compares their words with those of the real packets, so
// even rounding and borrows between packed halves have to agree.
struct PlainBeams : DrawingFixture {
    struct Drawn {
        u32 slot;
        Words words;
    };
    std::vector<Drawn> expected;

    static u32 word(u32 address) { return *Ptr<Ram<u32>>{address}; }
    // 4096 steps make a full turn, and the mask wraps larger and negative angles.
    static s32 sine(s32 angle) { return sine_table[u32(angle) & 0xFFF].sine; }
    static std::array<s32, 3> project(const Numbers& p, u32& screen) {
        gte_load_vertex(0, p[0], p[1], p[2]);
        gte_execute(kGteProject);
        screen = gte_read_data(kGteScreen2);
        return {s16(screen), s16(screen >> 16), s32(gte_read_data(kGteDepth3))};
    }
    // The sign bits tell that x or y is negative, the bits 0x4000 that it lies past the bound, as
    // a small negative difference has them set. Two points that share a bit are off the same side,
    // so nothing between them can be seen.
    static u32 outcode(u32 screen) {
        const u32 bound = word(0x1F8003F4);
        return (screen & 0x80008000) | ((bound - screen) & 0x40004000);
    }
    // Puts f into channel u and e into the one before it, counted modulo 3. With f rising and e
    // falling the hue has no jump: u = 0 ends with channel 0 full, and u = 1 begins with channel 0
    // full, now through e.
    static u32 hue_colour(s32 u, u32 f, u32 e) {
        return (f << (u32(8 * (u % 3)) & 31)) | (e << (u32(8 * ((u + 2) % 3)) & 31));
    }
    // Adds the halves instead of joining them, so a negative x borrows one from y: at(-1, 5) is
    // 0x4FFFF. The compared words contain this borrow.
    static u32 at(s32 x, s32 y) { return (u32(s32(s16(y))) << 16) + u32(s32(s16(x))); }

    // Gives the colour along the middle, the colour at the edges and the blending. A mode of -1
    // stands for an opaque quad. The case is chosen by an address read from a table by kind; kinds
    // from 9 on stay white with black edges.
    void colours(const Beam& b, u32& inner, u32& outer, s32& mode) {
        const u32 a = b.age;
        mode = 1;
        inner = 0xFFFFFF, outer = 0;
        if (b.kind >= 9) return;
        switch (word(0x80051650 + 4 * b.kind)) {
            case 0x8008795C:
                inner = outer = word(0x800BA544 + 4 * a);
                if (a == 1) mode = -1;
                break;
            case 0x8008798C:
                // Constant up to age 16, then 0xC00000 at 17 and down to 0 at 20. The edge has
                // about a quarter of it.
                inner = a < 17 ? 0xFF0000 : 0x5000000 - a * 0x400000;
                outer = a < 17 ? 0x400000 : (inner >> 2) & 0xFF0000;
                break;
            case 0x800879CC: {
                // The hue goes once around its 768 steps in 15 ages, from where phase puts it.
                const s32 h = s32(a) * 768 / 15 + s16(b.phase);
                s32 f = h & 0xFF, e = 255 - f;
                if (a >= 10) {
                    // The fade starts with 5 * 255 / 6 = 212 at age 10 and reaches 0 at 15.
                    const s32 k = (15 - s32(a)) * 255 / 6;
                    f = (k * f) >> 8;
                    e = (k * f) >> 8;
                    inner = u32(k | k << 8 | k << 16);
                }
                outer = hue_colour(h >> 8, u32(f), u32(e));
                break;
            }
            case 0x80087AD8: inner = 0xFFFFFF - a * 0x1818, outer = 0xFFFF00 - a * 0x81F00; break;
            case 0x80087B20:
                inner = a < 3 ? 0xFFFFFF : 0xFFFFFF - a * 0x181818;
                outer = a < 3 ? 0xFF00 : 0xFF00 - a * 0x1800;
                if (a < 3) mode = -1;
                break;
            case 0x80087B8C:
                inner = 0xFFFFFF - a * 0x181800, outer = 0xFF00FF - a * 0x1F0008;
                // The mask drops the bit that the shift moves from one channel into the next.
                if (a >= 8) inner = (inner >> 1) & 0x7F7F7F, outer = (outer >> 1) & 0x7F7F7F;
                break;
        }
    }

    void draw_plainly(const Beam& b) {
        expected.clear();
        const s32 k = b.kind, age = b.age, width = b.width;
        if (age == 0) return;
        const Numbers s{b.start.x, b.start.y, b.start.z}, v{b.end.x, b.end.y, b.end.z};
        // The far end p moves outwards for two kinds: kind 1 covers age sixteenths of the way,
        // kind 8 gets there at age 6, with 2048 / 4096 of it at age 3.
        Numbers p = v;
        for (u32 i = 0; i < 3; ++i) {
            if (k == 1 && age < 16) p[i] = s16((v[i] * age + s[i] * (16 - age)) / 16);
            const s32 f = age < 6 ? age * 4096 / 6 : 4096;
            if (k == 8) p[i] = s16((v[i] * f + s[i] * (4096 - f)) >> 12);
        }
        // The wandering of kinds 2 and 3 is seeded by the beam itself, so the same start and phase
        // give the same bends.
        u32 r = u16(b.start.z) | u32(b.phase) << 16;
        const s32 dx = s16(s[0] - p[0]), dy = s16(s[1] - p[1]), dz = s16(s[2] - p[2]);
        const s32 length = s32(sdk_isqrt(dx * dx + dy * dy + dz * dz));
        // A length of 2600 makes 2600 / 512 = 5 segments for kinds 2 and 3, but 2 for the kinds at
        // the end of this list.
        const s32 n = k == 2 || k == 3   ? std::max(length / 512, 3)
                      : k == 4 || k == 5 ? 8
                      : k == 6           ? 1
                      : k == 7           ? 9
                                         : std::max(length / 1024, 1);
        // (ux, uz) is level and at a right angle to the beam, with 4096 as one. For a vertical
        // beam h is 0, and the plain differences, also 0, are taken to avoid the division.
        const s32 hx = s16(s[0] - p[0]), hz = s16(p[2] - s[2]), h = s32(sdk_isqrt(hx * hx + hz * hz));
        const s32 ux = h ? s16(hz * 4096 / h) : hz, uz = h ? s16(hx * 4096 / h) : hx;
        s32 aside = 0, up = 0;
        bool joined = false;
        u32 screen0 = 0, screen1 = 0;
        std::array<s32, 3> from = project(s, screen0), to{};
        u32 old_plus = 0, old_minus = 0;
        // The step of the loop also runs after a continue, so a skipped segment still hands its
        // end on as the next start.
        for (s32 i = 1; i <= n; ++i, from = to, screen0 = screen1) {
            const s32 f = (i << 12) / n;
            Numbers q;
            for (u32 c = 0; c < 3; ++c) q[c] = s16((p[c] * f + s[c] * (4096 - f)) >> 12);
            if (k == 2 || k == 3) {
                // Each point strays up to 256 from the last one, but no further than 256 for each
                // segment left. At i = n both limits are 0 and the beam meets its end; the test
                // for equal limits also avoids a remainder by 0.
                const s32 reach = 256 * (n - i), low = std::max(aside - 256, -reach),
                          high = std::min(aside + 256, reach);
                aside = low == high ? low : low + s32(r % u32(high - low));
                const s32 rise = 128 * (n - i), low2 = std::max(up - 128, -rise), high2 = std::min(up + 128, rise);
                up = low2 == high2 ? low2 : low2 + s32((r >> 16) % u32(high2 - low2));
                r = r ^ (r * 0x10001 + 0x13F4921B + (r >> 16));
                // The arch is highest in the middle: with n = 6 it takes off 128, 256, 384, 256,
                // 128 and 0.
                q[1] = s16(q[1] + up - 128 * std::min(i, n - i));
                q[0] = s16(q[0] + (ux * aside >> 12));
                q[2] = s16(q[2] + (uz * aside >> 12));
            } else if (k == 7) {
                // Kind 7 swings sideways in one and a half waves, one wave or half a wave; a way
                // of 3 stays straight. At i = n each angle is a multiple of half a turn, so the
                // end stays in place.
                const s32 a = sine(((age - 1) * 384) & 0xF80) >> 6, way = b.phase & 3;
                s32 w = 0;
                if (way == 0) w = sine(i * 6144 / n) * a >> 10;
                if (way == 1) w = -(sine(i * 4096 / n) * a >> 10);
                if (way == 2) w = sine(i * 2048 / n) * a >> 10;
                q[0] = s16(q[0] + (ux * w >> 12));
                q[2] = s16(q[2] + (uz * w >> 12));
            }
            to = project(q, screen1);
            if (to[2] <= 0 || from[2] <= 0 || (outcode(screen0) & outcode(screen1))) {
                joined = false;
                continue;
            }
            const s32 py = s16(from[1] - to[1]), px = s16(to[0] - from[0]);
            const s32 sl = std::max(s32(sdk_isqrt(px * px + py * py)), 1);
            // Folding 5, 6, 7 to 3, 2, 1 makes the width swell and shrink: 0, 1, 2, 3, 4, 3, 2, 1.
            // The segment number shifts it, so the swelling runs along the beam.
            s32 t = width, phase = s32((u32(i) - word(0x800BDF70)) & 7);
            if (phase >= 5) phase = 8 - phase;
            if (k == 4)
                t = i == 1 ? width * (phase + 4) / 8 : i <= 5 ? width * (i + phase + 1) / 4 : width * (phase + 6) / 4;
            if (k == 5) t = i == 1 ? width * (phase + 4) / 8 : width * (phase + 3) / 4;
            // (py, px) is at a right angle to the segment on the screen, and dividing by the depth
            // narrows the beam with distance. An offset rounded to 0 becomes one pixel, so the far
            // end keeps some width.
            s32 ox = s16(396 * t * py / (to[2] * sl)), oy = s16(197 * t * px / (to[2] * sl));
            if (ox == 0) ox = py > 0 ? 1 : -1;
            if (oy == 0) oy = px > 0 ? 1 : -1;
            const s32 ox0 = s16(396 * t * py / (from[2] * sl)), oy0 = s16(197 * t * px / (from[2] * sl));
            // A joined segment starts with the corners where the last one ended, which closes the
            // gap at a bend.
            const u32 plus0 = joined ? old_plus : at(from[0] + ox0, from[1] + oy0);
            const u32 minus0 = joined ? old_minus : at(from[0] - ox0, from[1] - oy0);
            const u32 plus = old_plus = at(to[0] + ox, to[1] + oy), minus = old_minus = at(to[0] - ox, to[1] - oy);
            const s32 z = std::min(from[2], to[2]);
            // Leaves joined as it was. The corners have just been stored, so a following segment
            // can still start from them.
            if (z < 500 || z > 32764) continue;
            joined = true;

            u32 inner, outer;
            s32 mode;
            colours(b, inner, outer, mode);
            std::array<u32, 4> c{inner, inner, outer, outer};
            u32 command = mode == -1 ? 0x38000000 : 0x3A000000;
            if (k == 5 && i == 1) c[0] = c[2] = 0, command = 0x3A000000;
            if (k == 6) c = {0xFF8F6F, 0xFF8F6F, 0xFF0000, 0xFF0000}, command = 0x3A000000;
            if (k == 2) {
                // The far end of the middle line, or the second corner of an undivided quad, lags
                // one age behind the others.
                const u32 now = word(0x800BA5A0 + 4 * u32(age)), before = word(0x800BA5A0 + 4 * u32(age - 1));
                c = {now, before, now, now}, command = 0x3A000000;
            }
            if (k == 4) {
                // The lit part of kind 4 moves outwards: segments 0 to 6 at age 3, 4 to 9 at age
                // 6, just the last at age 8. Its two ends fade to black.
                const s32 low = age > 3 ? 2 * age - 8 : 0, high = age < 4 ? 2 * age : 9;
                if (i < low || i > high) continue;
                const auto t1 = [&](s32 point) { return word(0x800BA558 + 4 * u32(point)); };
                const auto t2 = [&](s32 point) { return word(0x800BA57C + 4 * u32(point)); };
                command = 0x3A000000;
                if (i == low) c = {0, t1(i), 0, t2(i)};
                else if (i == high) c = {t1(i - 1), 0, t2(i - 1), 0};
                else c = {t1(i - 1), t1(i), t2(i - 1), t2(i)};
            }
            const auto quad = [&](u32 v0, u32 v1, u32 v2, u32 v3) {
                expected.push_back({u32(z) >> 4,
                                    {0xE1000200 | (u32(mode) & 3) << 5, command | (c[0] & 0xFFFFFF), v0, c[1], v1, c[2],
                                     v2, c[3], v3}});
            };
            const u32 middle0 = at(from[0], from[1]), middle1 = at(to[0], to[1]);
            // Decided by the colours from colours(), not by those that a kind has put into c
            // since.
            if (inner == outer) quad(plus0, plus, minus0, minus);
            else quad(middle0, middle1, minus0, minus), quad(middle0, middle1, plus0, plus);
        }
        // As the ordering table has them: far ones first, and of a slot the newest
        std::ranges::reverse(expected);
        // Has to be stable, or the reversed order within a slot would be lost.
        std::ranges::stable_sort(expected, std::ranges::greater{}, &Drawn::slot);
    }
};

TEST_F(PlainBeams, AreDrawnAlike) {
    const Ptr<SmallEffect> effect = small_effects;
    const Ptr<Point> from = make<Point>(), to = make<Point>();
    const auto any = [](s32 least, s32 most) { return s16(least + s32(sdk_rand() % u32(most - least + 1))); };
    // Packet memory is rewound to here each round, so the rounds share the same room.
    const u32 memory_start = current_frame().next_packet;
    u32 quads = 0;
    for (u32 round = 0; round < 4000; ++round) {
        for (const Ptr<Point> point : {from, to}) {
            const s16 x = any(-3000, 3000), y = any(-1500, 1500), z = any(200, 8000);
            point->set(x, y, z);
        }
        const u16 kind = u16(round % 10);
        const Ptr<Beam> beam = eng_beam_construct(effect, from, to, u16(any(10, 300)), kind, false);
        const s16 oldest[] = {4, 15, 4, 8, 8, 20, 1, 8, 7, 1};
        beam->age = u16(any(0, oldest[kind]));
        *battle_frames_shown = u32(any(0, 100));

        draw_plainly(*beam);
        std::vector<Words> words, plain;
        for (const Drawn& quad : expected) plain.push_back(quad.words);
        current_frame().next_packet = memory_start;
        for (const Packet packet : drawn([&] { small_effect_draw(cpu, effect); })) {
            if (packet[1] >> 24 != 0xE1) continue;  // the light ahead of it
            Words& quad = words.emplace_back();
            for (u32 i = 0; i < 9; ++i) quad[i] = packet[i + 1];
        }
        ASSERT_EQ(words, plain) << "kind " << kind << ", age " << beam->age.get() << ", round " << round;
        quads += u32(words.size());
    }
    // Empty lists would be equal too, so enough quads have to have been compared.
    EXPECT_GT(quads, 5000u);
}

}  // namespace
