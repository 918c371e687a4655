#include "battle/drawing/small_effects.h"

#include "battle/drawing/polygons.h"
#include "battle/drawing/rings.h"
#include "battle/drawing/scene.h"
#include "battle/drawing/sprites.h"
#include "battle/effects/small_effects.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "battle/views/drawing.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/drawing/gte.h"
#include "sdk/maths.h"
#include "sys/frames.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace {

constexpr u32 grey(s32 brightness) { return u32(brightness) * 0x010101; }

// Two of the three colours: which ones, the hue tells.
u32 two_colours(s32 hue, u32 first, u32 second) {
    const auto shift = [](s32 colour) { return u32(8 * (colour % 3)) & 31; };
    return first << shift(hue) | second << shift(hue + 2);
}

// --- Rings and shock waves ---------------------------------------------------------------------------

void draw_dome(Ptr<SmallEffect> effect) {
    constexpr u32 kBand = 256;  // from the ground up
    const s32 age = effect->age, brightness = std::clamp((9792 - 192 * age) / 51, 1, 191);
    const s32 radius = effect->size * (brightness + 64) >> 8;
    const u32 colour = age < 5 ? 0xFFFFFF : grey(brightness);
    for (u32 angle = 0; angle < 1024; angle += kBand) {
        const SineCosine& low = sine_table[angle];
        const SineCosine& high = sine_table[angle + kBand];
        const s32 raised = radius * low.sine >> 12;
        effect->position.y -= raised;
        eng_draw_ring(radius * low.cosine >> 12, radius * high.cosine >> 12, colour, colour, kRingDome, kBlendAdd,
                      FIELD(effect, position), radius * (low.sine - high.sine) >> 12);
        effect->position.y += raised;
    }
}

// Along the ground, around the largest blasts.
void draw_ground_wave(Ptr<SmallEffect> effect) {
    const s32 size = effect->size, age = effect->age, growth = age - 2, left = 24 - age;
    const u32 strength = u32(std::min(left + (left >> 1), 25));
    if (effect->kind == kWaveOfBlast) {
        const u32 colour = strength * 0x0A0703;
        eng_draw_ring(size * (17 * growth + 90) >> 8, size * (16 * growth + 164) >> 8, colour >> 1 & 0xFF0000, colour,
                      kRingFlat, kBlendAdd, FIELD(effect, position), 0);
    } else if (age < 20) {
        const u32 colour = strength * 0x03070A;
        const s32 radius = size * (12 * growth + 100) >> 8;
        eng_draw_ring(radius, radius + 16 * (20 - age), colour, colour >> 1 & 0xFF, kRingCone, kBlendAdd,
                      FIELD(effect, position), 0);
    }
}

void draw_rainbow(Ptr<SmallEffect> effect) {
    const s32 size = effect->size, age = effect->age, hue = (age << 5) + s16(effect->phase), part = hue & 0xFF;
    const u32 colour = two_colours(hue >> 8, u32((25 - age) * part / 24), u32((25 - age) * (255 - part) / 24));
    eng_draw_ring(15 * size * age >> 8, size * (15 * age + 120) >> 8, 0, colour, kRingFlat, kBlendAdd,
                  FIELD(effect, position), 0);
}

void draw_blast(Ptr<SmallEffect> effect) {
    constexpr Ptr<Ram<u32>> inner_colours{0x800BA508}, outer_colours{0x800BA528};  // [8] by age
    constexpr s32 kLarge = 772;
    const auto cold = [](u32 colour) { return (colour & 0xFF00) | (colour & 0xFF) << 16 | (colour >> 16 & 0xFF); };
    const s32 size = effect->size, age = effect->age, growth = age - 2;
    const u32 kind = effect->kind, step = u32(std::min(age, 7));
    const u32 shape = kind == kWaveOfFlatBlast ? kRingFlat : kRingAlongX;
    u32 inner = inner_colours[step], outer = outer_colours[step];
    if (kind == kWaveOfColdBlast) inner = cold(inner), outer = cold(outer);
    if (kind == kWaveIsRainbow) inner = 0xFFFFFF, outer = 0;
    const auto draw = [&](s32 first_radius, s32 second_radius) {
        eng_draw_flattened_ring(first_radius, second_radius, inner, outer, shape, kBlendAdd, FIELD(effect, position));
    };

    const bool has_ground_wave = size >= kLarge && (kind == kWaveOfBlast || kind == kWaveOfFlatBlast);
    const s32 disc = size * (132 - 10 * std::abs(growth)) >> 8;
    if (age < 15 && disc) draw(0, disc);
    if (age >= 4 && kind != kWaveIsRainbow && !(has_ground_wave && kind == kWaveOfFlatBlast)) {
        const s32 first = size * (5 * growth + 132) >> 8, second = size * (7 * growth + 116) >> 8;
        if (second < first) draw(first, second);
    }
    if (has_ground_wave && age >= 3 && age < 24) draw_ground_wave(effect);
    if (kind == kWaveIsRainbow) draw_rainbow(effect);
}

void eng_wave_draw(Ptr<SmallEffect> effect) {
    const s32 age = effect->age, size = effect->size, left = 13 - age;
    const auto draw = [&](s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32 shape) {
        eng_draw_flattened_ring(first_radius, second_radius, first_colour, second_colour, shape, kBlendAdd,
                                FIELD(effect, position));
    };
    switch (effect->kind) {
        case kWaveIsDome: return draw_dome(effect);
        case kWaveIsRing: return draw(192 * (age + 1), 192 * (age + 1) + 300, 0, grey(16 * left), kRingFlat);
        case kWaveIsGreenRing: return draw(48 * age, 48 * age + 170, 0, u32(left) << 12, kRingFlat);
        case kWaveDrawsIn:
            if (age < 5) return draw(0, (4 - age) * size / 24, 0x808080, 0x900000, kRingAlongX);
            return draw(0, age * size / 24, 0x900000, 0x804000, kRingAlongX);
        default: return draw_blast(effect);
    }
}

// At a border it is purple: in lessons it glows so, elsewhere it takes the green from what lies behind it.
void eng_ripple_draw(Ptr<Ripple> ripple) {
    const bool is_flat = ripple->plane == kRingFlat, is_border = !is_flat && !match_settings->is_tutorial;
    const s32 brightness = 128 - 12 * ripple->age, radius = ripple->age * ripple->size / 8;
    u32 colour = u32(brightness) * 0x010001;
    if (is_flat) colour = grey(brightness);
    if (is_border) colour = (u32(brightness) << 9) - 256;
    eng_draw_ring(radius, radius + (ripple->size >> 1), 0, colour, ripple->plane,
                  is_border ? kBlendSubtract : kBlendAdd, FIELD(ripple, position), 0);
}

// --- Where a beam runs -------------------------------------------------------------------------------

Vector between(const Vector& from, const Vector& to, s32 share) {  // 4096: all the way
    const auto mix = [&](s32 a, s32 b) { return s32(s16((b * share + a * (4096 - share)) >> 12)); };
    return {mix(from.x, to.x), mix(from.y, to.y), mix(from.z, to.z)};
}
u32 length(s32 x, s32 y, s32 z = 0) { return sdk_isqrt(s32(u32(x * x) + u32(y * y) + u32(z * z))); }

// The points of a beam, one after the other: on a line, and moved aside as its kind wants
class BeamPath {
    const Beam& beam_;
    const Vector start_, end_;
    s32 parts_;
    s32 side_x_, side_z_;  // across the beam on the ground, 4096 is 1.0
    u32 random_;           // the same in every frame
    s32 aside_ = 0, raised_ = 0;

public:
    BeamPath(const Beam& beam, const Vector& start, const Vector& end, u32 random)
        : beam_(beam), start_(start), end_(end), random_(random) {
        const auto way = [](s32 from, s32 to) { return s32(s16(to - from)); };
        const s32 x = way(end.x, start.x), z = way(start.z, end.z);
        parts_ = parts_of(s32(length(x, way(end.y, start.y), z)));
        const s32 across = s32(length(x, z));
        side_x_ = across ? s16((z << 12) / across) : z;
        side_z_ = across ? s16((x << 12) / across) : x;
    }

    s32 parts() const { return parts_; }

    Vector point(s32 number) {
        Vector point = between(start_, end_, (number << 12) / parts_);
        const s32 left = parts_ - number;
        s32 aside = 0;
        if (beam_.kind == kBeamStrikes || beam_.kind == kBeamCrackles) {
            aside = aside_ = wander(aside_, 256, left, random_);
            raised_ = wander(raised_, 128, left, random_ >> 16);
            random_ ^= random_ * 0x10001 + 0x13F4921B + (random_ >> 16);
            point.y = s16(point.y + raised_ - 128 * std::min(number, left));
        } else if (beam_.kind == kBeamWaves) {
            aside = wave(number);
        }
        point.x = s16(point.x + (side_x_ * aside >> 12));
        point.z = s16(point.z + (side_z_ * aside >> 12));
        return point;
    }

private:
    s32 parts_of(s32 length) const {
        switch (beam_.kind) {
            case kBeamStrikes:
            case kBeamCrackles: return std::max(length / 512, 3);
            case kBeamRuns:
            case kBeamPulses: return 8;
            case kBeamIsStraight: return 1;
            case kBeamWaves: return 9;
            default: return std::max(length / 1024, 1);
        }
    }
    // So far that it can still come back in the steps that are left.
    static s32 wander(s32 from, s32 step, s32 steps_left, u32 random) {
        const s32 least = std::max(from - step, -step * steps_left), most = std::min(from + step, step * steps_left);
        return least == most ? least : least + s32(random % u32(most - least));
    }
    s32 wave(s32 number) const {
        static constexpr s32 kLengths[] = {6144, 4096, 2048, 0};
        const s32 strength = sine_table[((beam_.age - 1) * 384) & 0xF80].sine >> 6;
        const s32 angle = number * kLengths[beam_.phase & 3] / parts_;
        const s32 wave = sine_table[u32(angle) & 0xFFF].sine * strength >> 10;
        return beam_.phase & 1 ? -wave : wave;
    }
};

// --- How a beam looks --------------------------------------------------------------------------------

struct BeamColours {
    u32 inner, outer;
    bool is_opaque = false;
};

constexpr auto beam_colour_cases = case_table<kEng, 0x80051650, 9>;  // by kind
enum BeamColourCase : u32 {
    kFlash = 0x8008795C_case,
    kBlue = 0x8008798C_case,
    kRainbow = 0x800879CC_case,
    kCyan = 0x80087AD8_case,
    kGreen = 0x80087B20_case,
    kPurple = 0x80087B8C_case,
    kWhite = 0x80087BF4_case
};

BeamColours rainbow_colours(const Beam& beam) {
    const s32 hue = beam.age * 768 / 15 + s16(beam.phase);
    u32 inner = 0xFFFFFF, first = u32(hue) & 0xFF, second = 255 - first;
    if (beam.age >= 10) {
        const s32 brightness = (15 - beam.age) * 255 / 6;
        inner = grey(brightness);
        first = u32(brightness * s32(first) >> 8);
        second = u32(brightness * s32(first) >> 8);
    }
    return {inner, two_colours(hue >> 8, first, second)};
}

BeamColours colours_of(const Beam& beam) {
    constexpr Ptr<Ram<u32>> flash_colours{0x800BA544};  // [5] by age, the first of them unused
    constexpr u32 kKinds = 9;
    const u32 age = beam.age;
    const u32 colour_case = beam.kind < kKinds ? u32(beam_colour_cases[beam.kind]) : u32(kWhite);
    switch (colour_case) {
        case kFlash: return {flash_colours[age], flash_colours[age], age == 1};
        case kBlue: {
            if (age < 17) return {0xFF0000, 0x400000};
            const u32 inner = 0x5000000 - age * 0x400000;
            return {inner, inner >> 2 & 0xFF0000};
        }
        case kRainbow: return rainbow_colours(beam);
        case kCyan: return {0xFFFFFF - age * 0x1818, 0xFFFF00 - age * 0x81F00};
        case kGreen:
            if (age < 3) return {0xFFFFFF, 0xFF00, true};
            return {0xFFFFFF - age * 0x181818, 0xFF00 - age * 0x1800};
        case kPurple: {
            const u32 inner = 0xFFFFFF - age * 0x181800, outer = 0xFF00FF - age * 0x1F0008;
            if (age < 8) return {inner, outer};
            return {inner >> 1 & 0x7F7F7F, outer >> 1 & 0x7F7F7F};
        }
        default:
            log_once("beam colours", "beams: kind %u has no colours %08X\n", u32(beam.kind), colour_case);
            [[fallthrough]];
        case kWhite: return {0xFFFFFF, 0};
    }
}

// Bulges run along some beams.
s32 width_of(const Beam& beam, s32 part) {
    const s32 width = beam.width;
    if (beam.kind != kBeamRuns && beam.kind != kBeamPulses) return width;
    s32 bulge = s32((u32(part) - *battle_frames_shown) & 7);
    if (bulge >= 5) bulge = 8 - bulge;
    if (part == 1) return width * (bulge + 4) / 8;
    if (beam.kind == kBeamPulses) return width * (bulge + 3) / 4;
    return width * (bulge + (part < 6 ? part + 1 : 6)) / 4;
}

// --- A part of a beam --------------------------------------------------------------------------------

struct PointOnScreen {
    u32 vertex;
    s32 x, y, depth;

    explicit PointOnScreen(const Vector& point) {
        gte_load_vertex(0, point.x, point.y, point.z);
        gte_execute(kGteProject);
        vertex = gte_read_data(kGteScreen2);
        x = s16(vertex);
        y = s16(vertex >> 16);
        depth = s32(gte_read_data(kGteDepth3));
    }
    u32 beside(s32 right, s32 down) const { return (u32(y + down) << 16) + u32(x + right); }  // x below 0 borrows
};

// The beam's two edges at a point
struct BeamEdges {
    u32 first, second;
};

// Colours of both ends in the middle, and of both at the edge
struct PartColours {
    u32 from_inner, to_inner, from_outer, to_outer;
    bool is_drawn = true;
};
PartColours part_colours(const Beam& beam, const BeamColours& colours, s32 part) {
    constexpr Ptr<Ram<u32>> inner_pulse{0x800BA558}, outer_pulse{0x800BA57C};  // [9] by point
    constexpr Ptr<Ram<u32>> lightning{0x800BA5A0};                             // [5] by age
    const s32 age = beam.age;
    const u32 from = u32(part - 1), to = u32(part);
    switch (beam.kind) {
        case kBeamRuns: {
            const s32 first = age > 3 ? 2 * age - 8 : 0, last = age < 4 ? 2 * age : 9;
            if (part < first || part > last) return {0, 0, 0, 0, false};
            if (part == first) return {0, inner_pulse[to], 0, outer_pulse[to]};
            if (part == last) return {inner_pulse[from], 0, outer_pulse[from], 0};
            return {inner_pulse[from], inner_pulse[to], outer_pulse[from], outer_pulse[to]};
        }
        case kBeamIsStraight: return {0xFF8F6F, 0xFF8F6F, 0xFF0000, 0xFF0000};
        case kBeamStrikes: {
            const u32 now = lightning[u32(age)], before = lightning[u32(age - 1)];
            return {now, before, now, now};
        }
        case kBeamPulses:
            if (part == 1) return {0, colours.inner, 0, colours.outer};
            break;
    }
    return {colours.inner, colours.inner, colours.outer, colours.outer};
}

void draw_beam_part(const Beam& beam, s32 part, u32 depth, const std::array<u32, 2>& middle, const BeamEdges& from,
                    const BeamEdges& to) {
    const BeamColours look = colours_of(beam);
    const PartColours colours = part_colours(beam, look, part);
    if (!colours.is_drawn) return;
    const bool has_own_colours = beam.kind == kBeamRuns || beam.kind == kBeamIsStraight || beam.kind == kBeamStrikes;
    const bool is_opaque = look.is_opaque && !has_own_colours && !(beam.kind == kBeamPulses && part == 1);
    const u32 command =
        kDrawQuad | kDrawShaded | (is_opaque ? 0u : u32(kDrawBlended)) | (colours.from_inner & 0xFFFFFF);
    const auto draw = [&](u32 a, u32 b, u32 c, u32 d) {
        scene_draw(depth, {drawing_mode(look.is_opaque ? kBlendAddQuarter : kBlendAdd), command, a, colours.to_inner, b,
                           colours.from_outer, c, colours.to_outer, d});
    };
    if (look.inner == look.outer) return draw(from.first, to.first, from.second, to.second);
    draw(middle[0], middle[1], from.second, to.second);
    draw(middle[0], middle[1], from.first, to.first);
}

void draw_beam(const Beam& beam, BeamPath path, const Vector& start) {
    PointOnScreen from(start);
    BeamEdges edges{};
    bool is_joined = false;  // to the part before
    for (s32 part = 1; part <= path.parts(); ++part) {
        const PointOnScreen before = from;
        from = PointOnScreen(path.point(part));
        const PointOnScreen& to = from;
        if (to.depth <= 0 || before.depth <= 0 || !is_on_screen({before.vertex, to.vertex})) {
            is_joined = false;
            continue;
        }
        const s32 x = s16(to.x - before.x), y = s16(before.y - to.y), width = width_of(beam, part);
        const s32 distance = std::max(s32(length(x, y)), 1);
        const auto across = [&](s32 factor, s32 way, s32 depth) {
            return s32(s16(s32(u32(factor * width) * u32(way)) / s32(u32(depth) * u32(distance))));
        };
        const auto edges_at = [](const PointOnScreen& point, s32 right, s32 down) {
            return BeamEdges{point.beside(right, down), point.beside(-right, -down)};
        };
        const auto at_least_one = [](s32 size, s32 way) { return size ? size : way > 0 ? 1 : -1; };

        const BeamEdges first =
            is_joined ? edges : edges_at(before, across(396, y, before.depth), across(197, x, before.depth));
        edges = edges_at(to, at_least_one(across(396, y, to.depth), y), at_least_one(across(197, x, to.depth), x));
        const u32 depth = u32(std::min(before.depth, to.depth));
        if (!is_depth_drawn(depth)) continue;
        is_joined = true;
        draw_beam_part(beam, part, depth, {before.beside(0, 0), to.beside(0, 0)}, first, edges);
    }
}

void eng_beam_draw(CpuState& cpu, Ptr<Beam> record) {
    constexpr s32 kGrowsUntil = 16, kHasArrived = 6;
    cpu_enter(cpu);
    const Beam& beam = *record;
    const s32 age = beam.age;
    if (age == 0) return;
    const Ptr<Point> from = beam.start_point ? beam.start_point.as<Point>() : record.as<Point>();
    const Vector start{from->x, from->y, from->z}, goal{beam.end.x, beam.end.y, beam.end.z};
    Vector end = goal;
    if (beam.kind == kBeamGrows && age < kGrowsUntil) {
        const auto mix = [&](s32 a, s32 b) { return (b * age + a * (kGrowsUntil - age)) / kGrowsUntil; };
        end = {mix(start.x, goal.x), mix(start.y, goal.y), mix(start.z, goal.z)};
    }
    if (beam.kind == kBeamShoots) {
        end = between(start, goal, std::min(age, kHasArrived) * 4096 / kHasArrived);
        if (age < 9) draw_billboard(end, 2 * beam.width, kLampTexture, kBlendAdd, 0x808080);
    }
    const u32 random = u16(from->z) | u32(u16(from->rest)) << 16;
    draw_beam(beam, BeamPath(beam, start, end, random), start);
}

// --- Debris ------------------------------------------------------------------------------------------

// A triangle of a piece
struct DebrisFace {
    Ram<u8> corners[3];  // 0 to 5; the first three are black
    Ram<u8> unused;
};
constexpr Ptr<DebrisFace> debris_faces{0x80051674};  // [8]

void draw_trail(const Debris& debris) {
    const s32 length = std::min<s32>(debris.age, 5);
    const ShortVector& way = debris.velocity;
    Vector point{debris.position.x, debris.position.y, debris.position.z};
    for (s32 i = 0; i < length; ++i) {
        point = {s16(point.x - way.x), s16(point.y - way.y + 16 * (i + 1)), s16(point.z - way.z)};
        draw_billboard(point, 250 - 32 * i, 0, kBlendAdd, u32(0xA0A0 - 0x180A * i));
    }
}

// A jagged piece, tumbling, as the GTE's matrix shows it
class DebrisOnScreen {
    u32 vertices_[6];
    s32 depths_[6];

public:
    explicit DebrisOnScreen(u32 form) {
        const auto bits = [&](u32 from, u32 mask) { return s32(form >> from & mask); };
        const Vector corners[] = {{32 - bits(7, 63), -128 - bits(0, 127), 32 + bits(4, 63)},
                                  {-32 - bits(6, 63), -128 - bits(4, 127), -32 - bits(3, 63)},
                                  {32 + bits(5, 63), -128 - bits(8, 127), -32 - bits(2, 63)},
                                  {-32 - bits(4, 63), 128 + bits(1, 127), 32 + bits(7, 63)},
                                  {32 - bits(5, 63), 128 + bits(2, 127), -32 - bits(8, 63)},
                                  {32 + bits(6, 63), 128 + bits(3, 127), 32 + bits(9, 63)}};
        for (u32 first = 0; first < 6; first += 3) {
            for (u32 i = 0; i < 3; ++i) {
                const Vector& corner = corners[first + i];
                gte_load_vertex(i, corner.x, corner.y, corner.z);
            }
            gte_execute(kGteProjectThree);
            for (u32 i = 0; i < 3; ++i) {
                vertices_[first + i] = gte_read_data(kGteScreen0 + i);
                depths_[first + i] = s32(gte_read_data(kGteDepth1 + i));
            }
        }
    }

    void draw(u32 colour) const {
        constexpr u32 kNearest = 16, kEnd = 0x2000;
        const u32 depth = u16(std::min({depths_[0], depths_[1], depths_[4], depths_[5]}) >> 2);
        if (depth < kNearest || depth >= kEnd) return;
        for (u32 face = 0; face < 8; ++face) draw_face(face, depth >> 2, colour);
    }

private:
    void draw_face(u32 number, u32 slot, u32 colour) const {
        const DebrisFace& face = debris_faces[number];
        u32 vertices[3], colours[3];
        for (u32 i = 0; i < 3; ++i) {
            const u32 corner = face.corners[i] % 6;
            vertices[i] = vertices_[corner];
            colours[i] = corner < 3 ? 0 : colour;
            if (number % 2 == 0) colours[i] -= colours[i] >> 2 & 0x3F3F3F;
            gte_write_data(kGteScreen0 + i, vertices[i]);
        }
        gte_execute(kGteClip);
        if (s32(gte_read_data(kGteMac0)) <= 0 || !is_on_screen({vertices[0], vertices[1], vertices[2]})) return;
        for (u32& vertex : vertices) vertex = (vertex & 0xBFFFBFFF) | (sides_beyond(vertex) & 0x40004000);
        ordering_draw(slot, {kDrawTriangle | kDrawShaded | colours[0], vertices[0], colours[1], vertices[1], colours[2],
                             vertices[2]});
    }
};

void eng_debris_draw(CpuState& cpu, Ptr<Debris> debris) {
    cpu_enter(cpu);
    if (!eng_is_in_sight(FIELD(debris, position))) return;
    draw_trail(*debris);

    const s32 age = debris->age, form = debris->form;
    const StackLocal<Point> angles(cpu);
    const StackLocal<Transform> matrix(cpu);
    angles->set(s16((age << 8) + form), s16((age << 6) + (form << 4)), s16((age << 7) + (form << 8)));
    eng_matrix_turn_zyx(angles, FIELD(Ptr<Transform>(matrix), rotation));
    matrix->x = debris->position.x;
    matrix->y = debris->position.y;
    matrix->z = debris->position.z;
    eng_matrix_seen_by_gte(matrix, matrix);
    gte_load_transform(matrix);
    DebrisOnScreen(u32(form)).draw(debris->colour);
    gte_restore_view(kRotationChanged | kTranslationChanged);
}

}  // namespace

// --- On the screen -----------------------------------------------------------------------------------

void eng_screen_ring_draw(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32, u32 blending,
                          s32 x, s32 y) {
    constexpr u32 kPart = 256;
    const auto vertex = [&](s32 radius, u32 angle) {
        const SineCosine& at = sine_table[angle & 0xFFF];
        return (u32((radius * at.cosine >> 13) + y) << 16) + u32((radius * at.sine >> 12) + x);
    };
    for (u32 angle = 0; angle < 4096; angle += kPart)
        frame_draw_first({drawing_mode(blending), kDrawQuad | kDrawShaded | kDrawBlended | (first_colour & 0xFFFFFF),
                          vertex(first_radius, angle), first_colour, vertex(first_radius, angle + kPart), second_colour,
                          vertex(second_radius, angle), second_colour, vertex(second_radius, angle + kPart)});
}

static const TranslatedFunctions functions(kEng, {
    {0x80086424, translated<eng_wave_draw>},
    {0x80086C2C, translated<eng_ripple_draw>},
    {0x80086D40, translated<eng_beam_draw>},
    {0x80087FD0, translated<eng_debris_draw>},
    {0x800887D8, translated<eng_screen_ring_draw>},
});
