#include "battle/effects/particles.h"

#include "battle/drawing/polygons.h"
#include "battle/drawing/sprites.h"
#include "battle/ground/queries.h"
#include "battle/views/drawing.h"
#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/random.h"

namespace {

void fly(Effect& effect, ShortVector& velocity, s32 gravity) {
    velocity.y += gravity;
    effect.position.x += velocity.x;
    effect.position.y += velocity.y;
    effect.position.z += velocity.z;
}

// --- Particles ---------------------------------------------------------------------------------------

constexpr auto particle_cases = case_table<kEng, 0x80051578, 14>;  // by kind
enum ParticleCase : u32 {
    kFloatsUp = 0x80083D3C_case,
    kSprays = 0x80083D74_case,
    kSpraysLess = 0x80083E40_case,
    kSpraysNarrowly = 0x80083F0C_case,
    kFliesAnywhere = 0x80083FB0_case,
    kDrips = 0x80084070_case,
    kLeaps = 0x80084134_case,
    kIsBlownDown = 0x800841FC_case,
    kGlimmersFaintly = 0x80084388_case,
    kGlimmers = 0x8008438C_case,
    kRests = 0x80084454_case,
    kRisesAside = 0x80084474_case,
    kSinks = 0x80084520_case
};

void begin_motion(Ptr<Particle> particle, Ptr<Point> position, Ptr<ShortVector> push) {
    s32 x = 0, y = 0, z = 0;
    const auto chance = [](u32 mask) { return s32(effect_rand() & mask); };
    const auto goes = [&](s16 acceleration, u16 lifetime, u16 fade_start) {
        particle->velocity.set(s16(x), s16(y), s16(z));
        particle->acceleration = acceleration;
        particle->lifetime = lifetime;
        particle->fade_start = fade_start;
    };

    const u32 particle_case = particle_cases[particle->kind];
    switch (particle_case) {
        case kFloatsUp:
            particle->position.y -= 300;
            y = -100;
            return goes(8, 13, 5);
        case kSprays:
            x = chance(63) - 32;
            z = chance(63) - 32;
            y = -64 - chance(63);
            return goes(4, 26, 10);
        case kSpraysLess:
            x = chance(31) - 16;
            z = chance(31) - 16;
            y = -64 - chance(31);
            return goes(4, 26, 10);
        case kSpraysNarrowly: {
            const u32 aside = effect_rand();
            x = s32(aside & 15) - 8;
            z = s32(aside >> 16 & 15) - 8;
            y = -54 - chance(31);
            return goes(4, 26, 10);
        }
        case kFliesAnywhere:
            x = chance(63) - 32;
            y = chance(63) - 32;
            z = chance(63) - 32;
            return goes(0, 7, 5);
        case kDrips:
            x = chance(63) - 32;
            y = chance(31);
            z = chance(63) - 32;
            return goes(4, 7, 5);
        case kLeaps:
            x = chance(63) - 32;
            y = -chance(127);
            z = chance(63) - 32;
            return goes(15, 10, 7);
        case kIsBlownDown:
            if (push) {  // it counts twice
                x = push->x + chance(31) - 16;
                y = push->y + chance(31) - 16;
                z = push->z + chance(31) - 16;
            } else {
                x = chance(63) - 32;
                y = chance(31) + 63;
                z = chance(63) - 32;
            }
            return goes(-8, 5, 1);
        case kGlimmersFaintly: particle->blending = kBlendHalf; [[fallthrough]];
        case kGlimmers:
            x = chance(31) - 16;
            y = -chance(63);
            z = chance(31) - 16;
            return goes(10, 6, 2);
        case kRests: return goes(0, 7, 5);
        case kRisesAside: {
            const SineCosine& side = sine_table[effect_rand() & 0xFFF];
            x = side.sine >> 7;
            y = -32;
            z = side.cosine >> 7;
            effect_begin(particle, particle_vtable, position, kOpaque);
            return goes(0, 26, 10);
        }
        case kSinks: return goes(3, 14, 6);
        default:
            log_once("particle", "effects: particles of kind %u have no motion %08X\n", particle->kind.get(),
                     particle_case);
    }
}

}  // namespace

Ptr<Particle> eng_particle_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> push, u32 kind,
                                     s16 size, u8 sprite, u32 colour, u32 fade) {
    constexpr u32 kKinds = 14;
    if (!element) return {};
    const Ptr<Particle> particle = element.as<Particle>();
    effect_begin(particle, particle_vtable, position, kBlendAdd);
    particle->size = size;
    particle->age = 0;
    particle->rotation = 0;
    particle->colour = colour;
    particle->sprite = sprite;
    particle->kind = kind;
    particle->fade = fade;
    if (kind < kKinds) begin_motion(particle, position, push);
    if (push) {
        particle->velocity.x += push->x;
        particle->velocity.y += push->y;
        particle->velocity.z += push->z;
    }
    return particle;
}

static bool eng_particle_update(Ptr<Particle> particle) {
    constexpr u32 kRunsThroughSprites = 10, kTurns = 12;
    constexpr u8 kFirstTurned = 24, kLastTurned = 31;
    fly(*particle, particle->velocity, particle->acceleration);
    if (particle->age > particle->lifetime) return false;
    if (particle->age > particle->fade_start) particle->colour -= particle->fade;
    if (particle->kind == kRunsThroughSprites) ++particle->sprite;
    if (particle->kind == kTurns) {
        particle->sprite = u8((particle->age >> 4) + kFirstTurned);
        if (particle->sprite > kLastTurned) {
            particle->sprite = kFirstTurned;
            particle->age = 0;
        }
    }
    ++particle->age;
    particle->colour &= 0xFFFFFF;
    return true;
}

// --- Flakes ------------------------------------------------------------------------------------------

Ptr<FallingFlake> eng_falling_flake_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> push,
                                              s16 size) {
    if (!element) return {};
    const Ptr<FallingFlake> flake = element.as<FallingFlake>();
    effect_begin(flake, falling_flake_vtable, position, kOpaque);
    flake->phase = sdk_rand() & 0xFFF;
    flake->size = size;
    flake->colour = 0x808080;
    flake->rotation = 0;
    flake->sprite = 32;
    flake->ground = eng_ground_height(position);
    const auto drift = [](s16 pushed) { return s16(s32(sdk_rand() & 15) + (pushed >> 8) - 8); };
    flake->velocity.x = drift(push->x);
    flake->velocity.y = drift(push->y);
    flake->velocity.z = drift(push->z);
    return flake;
}

// Its picture swings below a point that falls.
static bool eng_falling_flake_update(Ptr<FallingFlake> flake) {
    constexpr s32 kOne = 4096;
    ++flake->phase;
    const s32 swing = sine_table[(flake->phase & 31) * 128].sine / 8;
    const SineCosine& turned = sine_table[u32(swing) & 0xFFF];
    flake->rotation = u16(swing - 512);
    flake->shift_x = s16(turned.sine >> 4);
    flake->shift_y = s16((turned.cosine - kOne) >> 4);
    fly(*flake, flake->velocity, 1);
    return flake->ground >= flake->position.y + flake->shift_y;
}

// --- Chunks ------------------------------------------------------------------------------------------

namespace {

constexpr u8 kChunkSprite = 9;  // with another one it shrinks in the air
constexpr s16 kLeastSize = 41;

bool shrink(FallingChunk& chunk, s32 by) {
    if (chunk.size < kLeastSize) return false;
    chunk.size -= by + (chunk.spin & 7);
    return true;
}

// False: it has come down where nobody looks, or below the ground.
bool land(Ptr<FallingChunk> chunk) {
    if (!eng_is_in_sight(FIELD(chunk, position))) return false;
    const s32 ground = eng_ground_height(FIELD(chunk, position));
    chunk->height_limit = ground;
    if (chunk->position.y < ground) return true;
    if (chunk->position.y - chunk->velocity.y >= ground) return false;
    chunk->has_landed = 1;
    chunk->position.y = s16(ground);
    return true;
}

}  // namespace

Ptr<FallingChunk> eng_falling_chunk_construct(Ptr<Effect> element, Ptr<Point> position, Ptr<ShortVector> velocity,
                                              s16 size) {
    if (!element) return {};
    const Ptr<FallingChunk> chunk = element.as<FallingChunk>();
    effect_begin(chunk, falling_chunk_vtable, position, kBlendAdd);
    chunk->has_landed = 0;
    chunk->size = size;
    chunk->colour = 0xC08860;
    chunk->rotation = u16(sdk_rand() & 0xFFF);
    chunk->sprite = kChunkSprite;
    chunk->height_limit = eng_ground_height(position) - 4096;
    chunk->velocity.set(velocity->x, velocity->y, velocity->z);
    chunk->spin = s16(32 - s32(sdk_rand() & 63));
    return chunk;
}

static bool eng_falling_chunk_update(Ptr<FallingChunk> chunk) {
    if (chunk->has_landed) return shrink(*chunk, 8);
    const bool comes_down = chunk->velocity.y > 0 && chunk->position.y >= chunk->height_limit;
    if (comes_down && !(chunk->sprite == kChunkSprite ? land(chunk) : shrink(*chunk, 16))) return false;
    fly(*chunk, chunk->velocity, 4);
    chunk->rotation = u16((chunk->rotation + chunk->spin * 8) & 0xFFF);
    return true;
}

static const TranslatedFunctions functions(kEng, {
    {0x80083C88, translated<eng_particle_construct>},
    {0x80084590, translated<eng_effect_destruct>},
    {0x800845E4, translated<eng_particle_update>},
    {0x800846EC, translated<eng_effect_destruct>},
    {0x80084740, translated<eng_falling_flake_construct>},
    {0x80084864, translated<eng_falling_flake_update>},
    {0x80084928, translated<eng_effect_destruct>},
    {0x8008497C, translated<eng_falling_chunk_construct>},
    {0x80084A68, translated<eng_falling_chunk_update>},
});
