#include "battle/effects/small_effects.h"

#include "battle/drawing/rings.h"
#include "battle/effects/effects.h"
#include "battle/effects/particles.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/views/view.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/random.h"

#include <algorithm>
#include <cstdlib>

namespace {

template <class Record>
Ptr<Record> begin(Ptr<SmallEffect> effect, Ptr<VirtualSlot> vtable) {
    effect->vtable = vtable;
    effect->age = 0;
    return effect.as<Record>();
}
// All 8 bytes: they are what each of the records begins with.
void place(Ptr<SmallEffect> effect, Ptr<Point> position) { *effect.as<Point>() = *position; }

const SineCosine& angle_by_chance() { return sine_table[sdk_rand() & 0xFFF]; }

}  // namespace

void eng_small_effect_destruct(Ptr<SmallEffect> effect, u32 flags) {
    effect->vtable = small_effect_vtable;
    if (flags & 1) eng_small_effect_free(effect);
}

// --- Rings and shock waves ---------------------------------------------------------------------------

Ptr<SmallEffect> eng_blast_wave_construct(Ptr<SmallEffect> effect, Ptr<Point> position, u16 size, s16 raise) {
    if (!eng_wave_construct(effect, kWaveOfBlast, position, size, raise)) return {};
    effect->phase = u16(sdk_rand());
    return effect;
}

Ptr<SmallEffect> eng_wave_construct(Ptr<SmallEffect> effect, u16 kind, Ptr<Point> position, u16 size, s16 raise) {
    constexpr u16 kDrawnInFrom = 24;
    if (!effect) return {};
    begin<SmallEffect>(effect, small_effect_vtable);
    place(effect, position);
    effect->position.y -= raise;
    if (kind == kWaveDrawsIn) effect->age = kDrawnInFrom;
    effect->size = size;
    effect->kind = kind;
    return effect;
}

namespace {

// Onto the dome, which shrinks as it ages.
void throw_off_blast(CpuState& cpu, Ptr<SmallEffect> dome) {
    const s32 size = dome->size, radius = ((153 - 3 * dome->age) * 64 / 51 + 60) * size >> 8;
    const SineCosine& around = angle_by_chance();
    const SineCosine& up = angle_by_chance();
    const StackLocal<Point> point(cpu);
    *point = *dome.as<Point>();
    point->x += around.sine * radius >> 12;
    point->y -= std::abs(up.cosine * radius >> 12);
    point->z += (around.cosine * radius >> 12) * up.sine >> 12;
    const u16 kind = sdk_rand() & 1 ? kWaveOfBlast : kWaveOfFlatBlast;
    const Ptr<SmallEffect> blast = eng_small_effect_alloc();
    const u32 part = (sdk_rand() & 31) + 31;
    eng_wave_construct(blast, kind, point, u16(part * u32(size) >> 8), 0);
}

void throw_off_chunks(CpuState& cpu, Ptr<SmallEffect> wave) {
    const s32 radius = (s32(sdk_rand() & 255) * wave->size * wave->age >> 8) / 24;
    const StackLocal<Point> point(cpu);
    *point = *wave.as<Point>();
    for (u32 i = 0; i < 2; ++i) {
        const SineCosine& around = angle_by_chance();
        const SineCosine& up = angle_by_chance();
        point->x += around.sine * radius >> 12;
        point->z += up.sine * (around.cosine * radius >> 12) >> 12;
        point->y -= std::abs(s32(up.sine)) >> 5;
        const StackLocal<Point> velocity(cpu);
        sdk_rand();
        velocity->y = s16(-s32((sdk_rand() & 63) >> 2));
        const s16 size = s16(std::max(radius / 4, 4));
        if (const auto chunk = eng_falling_chunk_construct(eng_effect_alloc(), point, velocity, size)) {
            chunk->colour = 0x808080;
            chunk->sprite = 3;
        }
    }
}

bool eng_wave_update(CpuState& cpu, Ptr<SmallEffect> effect) {
    cpu_enter(cpu);
    if (effect->kind == kWaveDrawsIn) {
        --effect->age;
        if (effect->age & 1) throw_off_chunks(cpu, effect);
        return effect->age > 0;
    }
    u32 lifetime = 25;
    if (effect->kind == kWaveIsRing || effect->kind == kWaveIsGreenRing) lifetime = 13;
    if (effect->kind == kWaveIsDome) {
        lifetime = 51;
        if (effect->age < 36 && effect->age & 1) throw_off_blast(cpu, effect);
    }
    if (effect->age >= lifetime) return false;
    ++effect->age;
    return true;
}

}  // namespace

// --- Ripples -----------------------------------------------------------------------------------------

Ptr<Ripple> eng_edge_ripple_construct(Ptr<SmallEffect> effect, s16 x, s16 y, s16 z, u16 size) {
    if (!effect) return {};
    const MapBounds& map = *map_bounds;
    const auto distance = [](s32 value, s32 least, s32 most) {
        return std::min(std::abs(value - least), std::abs(value - most));
    };
    const auto border = [](s32 value, s16 least, s16 most) { return value < (least + most) >> 1 ? least : most; };

    const Ptr<Ripple> ripple = begin<Ripple>(effect, ripple_vtable);
    if (distance(x, map.min_x, map.max_x) < distance(z, map.min_z, map.max_z)) {
        ripple->plane = kRingAlongZ;
        x = border(x, map.min_x, map.max_x);
    } else {
        ripple->plane = kRingAlongX;
        z = border(z, map.min_z, map.max_z);
    }
    ripple->position.set(x, y, z);
    ripple->size = size;
    return ripple;
}

Ptr<Ripple> eng_ripple_construct(Ptr<SmallEffect> effect, Ptr<Point> position, u16 size, u16 plane) {
    if (!effect) return {};
    const Ptr<Ripple> ripple = begin<Ripple>(effect, ripple_vtable);
    place(effect, position);
    ripple->size = size;
    ripple->plane = plane;
    return ripple;
}

static bool eng_ripple_update(Ptr<Ripple> ripple) {
    constexpr u32 kLifetime = 10;
    if (ripple->age >= kLifetime) return false;
    ++ripple->age;
    return true;
}

// --- Debris ------------------------------------------------------------------------------------------

Ptr<Debris> eng_debris_construct(Ptr<SmallEffect> effect, Ptr<Point> position, u32 colour) {
    if (!effect) return {};
    const Ptr<Debris> debris = begin<Debris>(effect, debris_vtable);
    place(effect, position);
    debris->velocity.x = s16(s32(sdk_rand() & 255) - 128);
    debris->velocity.y = s16(-s32(sdk_rand() & 127));
    debris->velocity.z = s16(s32(sdk_rand() & 255) - 128);
    debris->bounces = u16(sdk_rand() & 3);
    debris->form = u16(sdk_rand());
    debris->colour = colour;
    return debris;
}

// Beyond the map's border a ripple stays, and a blast where it comes to rest.
static bool eng_debris_update(Ptr<Debris> debris) {
    constexpr u16 kNoneLeft = 0xFFFF;
    Point& position = debris->position;
    ShortVector& velocity = debris->velocity;
    position.x += velocity.x;
    position.y += velocity.y;
    position.z += velocity.z;
    velocity.y += 16;

    const MapBounds& map = *map_bounds;
    if (position.x <= map.min_x || position.x >= map.max_x || position.z <= map.min_z || position.z >= map.max_z) {
        eng_edge_ripple_construct(eng_small_effect_alloc(), position.x, position.y, position.z, 512);
        return false;
    }
    const s16 ground = eng_ground_height(FIELD(debris, position));
    if (position.y > ground) {
        position.y = ground;
        if (--debris->bounces == kNoneLeft) {
            eng_blast_wave_construct(eng_small_effect_alloc(), FIELD(debris, position), 600, 0);
            return false;
        }
        velocity.set(s16(velocity.x / 2), s16(-velocity.y / 2), s16(velocity.z / 2));
    }
    ++debris->age;
    return true;
}

// --- Beams -------------------------------------------------------------------------------------------

Ptr<Beam> eng_beam_construct(Ptr<SmallEffect> effect, Ptr<Point> start, Ptr<Point> end, u16 width, u16 kind,
                             bool follows_start) {
    constexpr s32 kDistanceOfWidth = 772;
    if (!effect) return {};
    const Ptr<Beam> beam = begin<Beam>(effect, beam_vtable);
    beam->kind = kind;
    beam->start_point = follows_start ? start : Ptr<Point>{};
    if (!follows_start) place(effect, start);
    beam->end = *end;
    beam->phase = u16(sdk_rand());
    beam->width = u16(width * drawn_view->distance / kDistanceOfWidth);
    return beam;
}

namespace {

constexpr auto beam_cases = case_table<kEng, 0x80051628, 9>;  // by kind
enum BeamCase : u32 {
    kLastsHalfASecond = 0x80085794_case,
    kLastsLongest = 0x800857A0_case,
    kChangesPhase = 0x800857AC_case,
    kLastsEightFrames = 0x800857E8_case,
    kSparksAtItsEnd = 0x800857F4_case,
    kFlashes = 0x800858D0_case,
    kIsGoneAtOnce = 0x800858EC_case
};

void spark(Ptr<Beam> beam) {
    const u32 colour = ((sdk_rand() & 127) << 8) + 0xC0;
    const u32 kind = sdk_rand() & 1 ? 4 : 6;
    const Ptr<Effect> element = eng_effect_alloc();
    const s16 size = s16((sdk_rand() & 255) + 240);
    eng_particle_construct(element, FIELD(beam, end), {}, kind, size, 3, colour, colour >> 2 & 0x3F30);
}

bool eng_beam_update(Ptr<Beam> beam) {
    constexpr u32 kKinds = 9;
    ++beam->age;
    const u32 beam_case = beam->kind < kKinds ? u32(beam_cases[beam->kind]) : u32(kIsGoneAtOnce);
    switch (beam_case) {
        case kLastsHalfASecond: return beam->age < 16;
        case kLastsLongest: return beam->age < 21;
        case kChangesPhase: beam->phase += beam->age & 1 ? 0x10 : 0x1000; return beam->age < 9;
        case kLastsEightFrames: return beam->age < 9;
        case kSparksAtItsEnd:
            if (beam->age >= 4) spark(beam);
            return beam->age < 8;
        case kFlashes: return beam->age < 5;
        case kIsGoneAtOnce: return beam->age < 2;
    }
    log_once("beam", "effects: beams of kind %u have no life %08X\n", u32(beam->kind), beam_case);
    return false;
}

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x80084BD8, translated<eng_blast_wave_construct>},
    {0x80084C50, translated<eng_wave_construct>},
    {0x80084CC4, translated<eng_edge_ripple_construct>},
    {0x80084ED4, translated<eng_ripple_construct>},
    {0x80084F20, translated<eng_debris_construct>},
    {0x80084FD4, translated<eng_beam_construct>},
    {0x800850B0, translated<eng_small_effect_destruct>},
    {0x800850E4, translated<eng_wave_update>},
    {0x8008556C, translated<eng_ripple_update>},
    {0x80085594, translated<eng_debris_update>},
    {0x80085744, translated<eng_beam_update>},
});
