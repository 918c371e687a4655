// Rings, ripples, beams and debris: small effects share one pool of 50 records.
#pragma once
#include "main/geometry.h"

struct IndexPool;

// Beam, lightning or wave between two points
struct Beam {
    ShortVector start;                  // unless start_point is set; its z counts always
    Ram<u16> phase;                     // by chance; some kinds move it on
    Ram<Ptr<ShortVector>> start_point;  // somebody's position that it starts from; 0: start
    Ram<u16> age;                       // in frames
    Ram<u16> kind;                      // 0 to 8
    Ram<u16> width;                     // scaled by the projection distance
    Ram<u16> slot;                      // in SmallEffectPool
    Point end;                          // other end
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(Beam) == 32);

// Jagged piece that bounces, with a glowing trail
struct Debris {
    Point position;   // in the world
    Ram<u32> colour;  // 0x00bbggrr
    Ram<u16> age;     // in frames
    Ram<u16> form;    // random bits: its corners and how it tumbles
    Ram<u16> unused;
    Ram<u16> slot;         // in SmallEffectPool
    ShortVector velocity;  // world units a frame
    Ram<u16> bounces;      // left
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(Debris) == 32);

// Growing ring on the ground or upright at the map's edge
struct Ripple {
    Point position;  // its centre
    Ram<u32> unused;
    Ram<u16> age;    // 0 to 10 frames
    Ram<u16> plane;  // 0 at a z border, 1 at an x border, 2 flat
    Ram<u16> size;
    Ram<u16> slot;  // in SmallEffectPool
    Ram<u32> unused2[2];
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(Ripple) == 32);

// A ring or shock wave
struct SmallEffect {
    ShortVector position;  // its centre; kind 5 moves y while it draws
    Ram<u16> phase;        // by chance; colour of kind 2
    Ram<u32> unused;
    Ram<u16> age;   // in frames; kind 7 counts down from 24
    Ram<u16> kind;  // 0 to 8
    Ram<u16> size;
    Ram<u16> slot;  // in SmallEffectPool
    Ram<u32> unused2[2];
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(SmallEffect) == 32);

inline constexpr Ptr<VirtualSlot> beam_vtable{0x80051698};          // [4]
inline constexpr Ptr<VirtualSlot> debris_vtable{0x800516B8};        // [4]
inline constexpr Ptr<VirtualSlot> ripple_vtable{0x800516D8};        // [4]
inline constexpr Ptr<VirtualSlot> small_effect_vtable{0x800516F8};  // [4]
inline constexpr Ptr<IndexPool> small_effect_pool{0x800B9D64};      // 50 slots
inline constexpr Ptr<SmallEffect> small_effects{0x800B9D94};        // [50] records of Ripple, Beam and Debris as well

constexpr GameMethod<bool(CpuState&, Ptr<SmallEffect> effect)> small_effect_frame{1};  // false: it has ended
constexpr GameMethod<void(CpuState&, Ptr<SmallEffect> effect)> small_effect_draw{2};

// Makes a blast ring of kind 0, raised above the point.
constexpr GameRoutine<Ptr<SmallEffect>(Ptr<SmallEffect> effect, Ptr<Point> position, u16 size, s16 raise)>
    eng_small_effect_construct{0x80084BD8};
// Makes a ring or shock wave of any kind.
constexpr GameRoutine<Ptr<SmallEffect>(Ptr<SmallEffect> effect, u16 kind, Ptr<Point> position, u16 size, s16 raise)>
    eng_small_effect_construct_kind{0x80084C50};
// Makes a ripple at the border of the map nearest to a point.
constexpr GameRoutine<Ptr<Ripple>(Ptr<SmallEffect> effect, s16 x, s16 y, s16 z, u16 size)> eng_small_effect_b_construct{
    0x80084CC4};
// Makes a ripple at a point.
constexpr GameRoutine<Ptr<Ripple>(Ptr<SmallEffect> effect, Ptr<Point> position, u16 size, u16 plane)>
    eng_small_effect_b_construct_at{0x80084ED4};
// Makes a piece that flies off in a random direction and bounces.
constexpr GameRoutine<Ptr<Debris>(Ptr<SmallEffect> effect, Ptr<Point> position, u32 colour)>
    eng_small_effect_d_construct{0x80084F20};
// Makes a beam between two points; it can follow the first.
constexpr GameRoutine<Ptr<Beam>(Ptr<SmallEffect> effect, Ptr<Point> start, Ptr<Point> end, u16 width, u16 kind,
                                bool follows_start)>
    eng_small_effect_c_construct{0x80084FD4};
// Destroys a small effect of any class; flag 1 frees it.
constexpr GameRoutine<void(Ptr<SmallEffect> effect, u32 flags)> eng_small_effect_destruct{0x800850B0};

// --- Called by address alone -----------------------------------------------------------------------
// A ring ages; two kinds throw off rings or chunks. False: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<SmallEffect> effect)> eng_small_effect_step{0x800850E4};
// A ripple ages. False: after ten frames.
constexpr GameRoutine<bool(Ptr<Ripple> ripple)> eng_small_effect_b_step{0x8008556C};
// A piece flies and bounces. False: it lies or left the map.
constexpr GameRoutine<bool(Ptr<Debris> debris)> eng_small_effect_d_step{0x80085594};
// A beam ages, by its kind with sparks. False: it has ended.
constexpr GameRoutine<bool(Ptr<Beam> beam)> eng_small_effect_c_step{0x80085744};

// --- Its own data ----------------------------------------------------------------------------------
// [9] by beam kind, code addresses in eng_small_effect_c_step
inline constexpr Ptr<Ram<u32>> beam_step_cases{0x80051628};
