#include "battle/effects/spawning.h"

#include "battle/drawing/polygons.h"
#include "battle/effects/particles.h"
#include "battle/effects/puffs.h"
#include "battle/effects/small_effects.h"
#include "battle/views/drawing.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/random.h"

namespace {

constexpr auto effect_cases = case_table<kEng, 0x800512A0, 22>;  // by kind
enum EffectCase : u32 {
    kTrail = 0x8008231C_case,
    kTwoPuffs = 0x80082410_case,
    kFlash = 0x80082468_case,
    kLongFlash = 0x8008249C_case,
    kImpact = 0x800824DC_case,
    kPuffOfDust = 0x800825C8_case,
    kSign = 0x80082600_case,
    kSparks = 0x80082658_case,
    kBoxOfChunks = 0x80082838_case,
    kCubeOfSparks = 0x80082B2C_case,
    kFireworks = 0x80082DAC_case,
    kSplash = 0x80082FB4_case,
    kSand = 0x80082FDC_case,
    kLargeSplash = 0x80083094_case,
    kMist = 0x80083174_case,
    kPuffOfShot = 0x800831D0_case,
    kDarkPuff = 0x80083208_case,
    kLastPuff = 0x80083240_case,
    kFlakes = 0x80083278_case
};

// --- One or some of a class --------------------------------------------------------------------------

void add_puff(Ptr<Point> at, u32 profile, s8 blending = kBlendAdd) {
    eng_puff_construct(eng_effect_alloc(), at, blending, puff_profiles + profile);
}
void add_glow(Ptr<Point> at, s16 size, u8 sprite, u32 profile) {
    eng_glow_construct(eng_effect_alloc(), at, size, sprite, glow_profiles + profile);
}

struct ParticleLook {
    u32 kind;
    s16 size;
    u8 sprite;
    u32 colour, fade;
};
Ptr<Particle> add_particle(Ptr<Point> at, const ParticleLook& look) {
    return eng_particle_construct(eng_effect_alloc(), at, {}, look.kind, look.size, look.sprite, look.colour,
                                  look.fade);
}
void add_particles(u32 count, Ptr<Point> at, const ParticleLook& look) {
    while (count-- > 0) add_particle(at, look);
}

// --- Many in a box -----------------------------------------------------------------------------------

struct BoxSize {
    s32 x, y, z;  // steps to each side, and half of those up
};
// Every second point of a box that stands on its middle: make(number, x, y, z, is_outside).
template <class Make>
void for_each_in_box(CpuState& cpu, const BoxSize& size, Make make) {
    constexpr s32 kStep = 128;
    const u32 x = u32(size.x), y = u32(size.y), z = u32(size.z);
    u32 number = (2 * x + 1) * (2 * y + 1) * (2 * z + 1) - (2 * z - 1) * y * (4 * x - 2);
    for (s32 i = -size.x; i <= size.x; ++i)
        for (s32 j = -2 * size.y; j <= 0; ++j)
            for (s32 k = -size.z; k <= size.z; ++k) {
                cpu_turn(cpu);
                const bool is_outside = i == -size.x || i == size.x || j == -2 * size.y || k == -size.z || k == size.z;
                if (--number & 1) make(number, i * kStep, j * kStep, k * kStep, is_outside);
            }
}

// Away from the box's point, and up.
void fly_apart(Ptr<ShortVector> velocity, s32 x, s32 y, s32 z) {
    velocity->x = s16(x / 8 + s32(sdk_rand() & 31) - 15);
    velocity->y = s16(y / 8 - s32(sdk_rand() & 15) - 15);
    velocity->z = s16(z / 8 + s32(sdk_rand() & 31) - 15);
}

void move(Ptr<Point> point, s32 x, s32 y, s32 z) {
    point->set(s16(point->x + x), s16(point->y + y), s16(point->z + z));
}

void add_box_of_chunks(CpuState& cpu, u32 kind, Ptr<Point> position, const BoxSize& size) {
    for_each_in_box(cpu, size, [&](u32, s32 x, s32 y, s32 z, bool is_outside) {
        if (!is_outside) return;
        const StackLocal<Point> point(cpu), velocity(cpu);
        *point = *position;
        move(point, x, y, z);
        fly_apart(velocity, x, y, z);
        const Ptr<Effect> element = eng_effect_alloc();
        const s16 chunk_size = s16((sdk_rand() & 7) * 16 + 150);
        const Ptr<FallingChunk> chunk = eng_falling_chunk_construct(element, point, velocity, chunk_size);
        if (!chunk) return;
        chunk->sprite = 5;
        const bool is_yellow = sdk_rand() & 1;
        chunk->colour = is_yellow                       ? 0x00FFFF
                        : kind == kSpawnMegaBlockBreaks ? 0xFF0000
                        : kind == kSpawnBlockBreaks     ? 0x0000FF
                                                        : 0xA0A0A0;
        if (!is_yellow && kind != kSpawnMegaBlockBreaks && kind != kSpawnBlockBreaks) chunk->blending = kBlendSubtract;
    });
}

void add_cube_of_sparks(CpuState& cpu, u32 kind, Ptr<Point> position) {
    constexpr u32 kYellow = 0x00FFFF, kRed = 0x0000FF, kBlue = 0xFF0000;
    for_each_in_box(cpu, {1, 1, 1}, [&](u32 number, s32 x, s32 y, s32 z, bool) {
        const StackLocal<Point> point(cpu);
        *point = *position;
        move(point, x, y, z);
        const bool is_large = number & 2;
        const u32 colour = is_large ? kYellow : kind == kSpawnRedCube ? kRed : kBlue;
        const s16 size = is_large ? 120 : 80;
        if (const Ptr<Particle> spark = add_particle(point, {3, size, 4, colour, colour & 0x0F0F0F}))
            fly_apart(FIELD(spark, velocity), x, y, z);
    });
}

// --- Others ------------------------------------------------------------------------------------------

void add_trail(CpuState& cpu, Ptr<Point> position, const ShortVector& way) {
    const StackLocal<Point> point(cpu);
    *point = *position;
    move(point, -way.x, -way.y, -way.z);
    for (u32 i = 0; i < 2; ++i) {
        move(point, way.x >> 1, way.y >> 1, way.z >> 1);
        if (!eng_is_in_sight(point)) continue;
        add_puff(point, 5);
        add_puff(point, 6);
    }
}

void add_sign(CpuState& cpu, Ptr<Point> position) {
    const Ptr<PuffProfile> profile = puff_profiles + 1;
    const StackLocal<Point> point(cpu);
    *point = *position;
    point->y -= profile->size >> 1;
    if (const auto sign = eng_puff_construct(eng_effect_alloc(), point, kBlendAdd, profile)) sign->sprite = 88;
}

void add_flakes(CpuState& cpu, Ptr<Point> position, Ptr<ShortVector> push) {
    const StackLocal<Point> point(cpu);
    const auto add = [&] {
        const Ptr<Effect> element = eng_effect_alloc();
        const s16 size = s16((sdk_rand() & 127) + 100);
        eng_falling_flake_construct(element, point, push, size);
    };
    *point = *position;
    add();
    move(point, 50, -200, 0);
    add();
    move(point, -100, 100, 50);
    add();
}

void add_fireworks(Ptr<Point> position) {
    for (const u32 colour : {0x00FFFF, 0x0000FF, 0x00FF00, 0xFF00FF, 0xFFFF00})
        add_particle(position, {2, 150, 5, colour, colour & 0x0F0F0F});
    add_particles(5, position, {3, 50, 4, 0xFFFFFF, 0x0F0F0F});
}

}  // namespace

void eng_effect_spawn(CpuState& cpu, u32 kind, Ptr<Point> position, Ptr<ShortVector> vector) {
    constexpr u32 kKinds = 22, kWater = 0x604040, kFadingWater = 0x181010, kEarth = 0x405060, kFadingEarth = 0x101418;
    cpu_enter(cpu);
    if (kind >= kKinds) return;
    const u32 effect = effect_cases[kind];
    if (effect == kTrail) return add_trail(cpu, position, *vector);
    if (effect == kSign) return add_sign(cpu, position);
    if (!eng_is_in_sight(position)) return;
    switch (effect) {
        case kTwoPuffs:
            add_puff(position, 2);
            add_puff(position, 3);
            break;
        case kFlash: add_glow(position, 500, 4, 0); break;
        case kLongFlash: add_glow(position, 600, 4, 1); break;
        case kImpact:
            add_glow(position, 300, 4, 0);
            add_particles(3, position, {4, 80, 4, 0x008080, 0x001818});
            add_puff(position, 0);
            break;
        case kPuffOfDust: add_puff(position, 4); break;
        case kSparks:
            add_particles(5, position, {3, 150, 0, 0x808080, 0x060606});
            add_particles(5, position, {3, 50, 4, 0xFFFFFF, 0x0C0C0C});
            break;
        case kBoxOfChunks:
            if (vector) add_box_of_chunks(cpu, kind, position, {vector->x, vector->y, vector->z});
            break;
        case kCubeOfSparks: add_cube_of_sparks(cpu, kind, position); break;
        case kFireworks: add_fireworks(position); break;
        case kSplash:
            add_particles(2, position, {6, 80, 4, kWater, kFadingWater});
            add_particle(position, {8, 280, 10, kWater, kFadingWater});
            break;
        case kSand:
            add_particles(2, position, {6, 80, 4, kEarth, kFadingEarth});
            add_particle(position, {8, 280, 10, kEarth, kFadingEarth});
            break;
        case kLargeSplash:
            add_particle(position, {6, 80, 4, kWater, kFadingWater});
            add_particles(3, position, {8, 280, 10, kWater, kFadingWater});
            break;
        case kMist: add_particle(position, {8, 280, 10, 0x404040, 0x101010}); break;
        case kPuffOfShot: add_puff(position, 7); break;
        case kDarkPuff: add_puff(position, 8, kBlendSubtract); break;
        case kLastPuff: add_puff(position, 9); break;
        case kFlakes: add_flakes(cpu, position, vector); break;
        default: log_once("effect", "effects: kind %u shows nothing at %08X\n", kind, effect);
    }
}

// --- Of shots ----------------------------------------------------------------------------------------

void eng_effect_of_impact(CpuState& cpu, u32, Ptr<Shot> shot) {
    cpu_enter(cpu);
    const Ptr<ShotType> type = shot->type;  // strikes have none
    if (type && type->is_instant) return;
    if (strike_class(cpu, shot) || !type || type->radius <= kSmallBlast)
        eng_effect_spawn(cpu, kSpawnImpact, FIELD(shot, position), {});
}

void eng_effect_of_launch(CpuState& cpu, Ptr<Shot> shot) {
    constexpr auto launch_cases = case_table<kEng, 0x800512F8, 57>;  // by shot kind
    enum LaunchCase : u32 {
        kFlashes = 0x8008344C_case,
        kFlashesAndSmokes = 0x80083464_case,
        kShowsNothing = 0x80083488_case
    };
    constexpr u32 kKinds = 57;
    cpu_enter(cpu);
    const u32 kind = u16(shot->type->number);
    if (kind >= kKinds) return;
    const u32 launch = launch_cases[kind];
    switch (launch) {
        case kFlashes: return eng_effect_spawn(cpu, kSpawnLaunch, FIELD(shot, position), {});
        case kFlashesAndSmokes:
            eng_effect_spawn(cpu, kSpawnLaunchSmoke, FIELD(shot, position), {});
            return eng_effect_spawn(cpu, kSpawnHeavyLaunch, FIELD(shot, position), {});
        case kShowsNothing: return;
    }
    log_once("launch", "effects: shots of kind %u are launched at %08X\n", kind, launch);
}

static void add_growing_glow(CpuState& cpu, Ptr<Shot> shot) {
    const StackLocal<Point> point(cpu);
    point->set(shot->position.x, s16(shot->position.y - 150), shot->position.z);
    if (eng_is_in_sight(point)) add_glow(point, 400, 6, kGrowingGlow);
}

void eng_effect_of_burst(CpuState& cpu, Ptr<Shot> shot) {
    constexpr auto burst_cases = case_table<kEng, 0x800513E0, 82>;  // by shot kind - 2
    enum BurstCase : u32 {
        kGlows = 0x800834FC_case,
        kIsCold = 0x80083594_case,
        kIsFlat = 0x800835AC_case,
        kIsDome = 0x800835C4_case,
        kDrawsIn = 0x800835DC_case,
        kIsPlain = 0x80083604_case,  // if it makes a crater
        kShowsNothing = 0x80083640_case
    };
    constexpr u32 kFirstKind = 2, kKinds = 82;
    cpu_enter(cpu);
    const ShotType& type = *shot->type;
    const u32 radius = type.radius, kind = u16(type.number) - kFirstKind;
    const u16 size = u16(shot->flags & kShotIsBoosted ? radius + (radius >> 1) : radius);
    const auto add_wave = [&](u16 wave) {
        eng_wave_construct(eng_small_effect_alloc(), wave, FIELD(shot, position), size, 0);
    };

    const u32 burst = kind < kKinds ? u32(burst_cases[kind]) : u32(kIsPlain);
    switch (burst) {
        case kGlows: return add_growing_glow(cpu, shot);
        case kIsCold: return add_wave(kWaveOfColdBlast);
        case kIsFlat: return add_wave(kWaveOfFlatBlast);
        case kIsDome: return add_wave(kWaveIsDome);
        case kDrawsIn: return add_wave(kWaveDrawsIn);
        case kIsPlain:
            if (type.flags & kShotKindMakesCrater)
                eng_blast_wave_construct(eng_small_effect_alloc(), FIELD(shot, position), size, 0);
            return;
        case kShowsNothing: return;
    }
    log_once("burst", "effects: shots of kind %u burst at %08X\n", kind + kFirstKind, burst);
}

void eng_effect_of_trail(CpuState& cpu, Ptr<Shot> shot) {
    cpu_enter(cpu);
    if (shot->type->flags & kShotKindLeavesTrail)
        eng_effect_spawn(cpu, kSpawnTrail, FIELD(shot, position), FIELD(shot, velocity));
}

static const TranslatedFunctions functions(kEng, {
    {0x800822C8, translated<eng_effect_spawn>},
    {0x8008337C, translated<eng_effect_of_impact>},
    {0x80083404, translated<eng_effect_of_launch>},
    {0x80083498, translated<eng_effect_of_burst>},
    {0x80083654, translated<eng_effect_of_trail>},
});
