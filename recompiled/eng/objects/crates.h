// Crates: something lying that units pick up, with what is in it.
#pragma once
#include "eng/units/unit.h"

struct IndexPool;
struct LevelEntry;

enum CrateFlag : u16 {
    kCrateSpins = 0x1,            // class of model crates (entry category 2)
    kCrateHasTime = 0x2,          // its countdown runs
    kCrateIsUsed = 0x4,           // a weapon that was put down: gives no ammunition
    kCrateHasFuse = 0x8,          // explodes when the countdown ends
    kCrateFlashes = 0x10,         // phase of the fuse
    kCrateSecondPicture = 0x100,  // of kind 84
    kCrateThirdPicture = 0x200,   // of kind 84; two further
    kCratePicture = 0x300,        // random, for entry 84
};
// Something lying that units pick up
struct Crate : WorldObject {
    Ram<Ptr<LevelEntry>> entry;  // what is in it
    Ram<u16> flags;              // CrateFlag
    Ram<u16> countdown;          // frames; 0xffff none
};
static_assert(offsetof(Crate, entry) == 184 && sizeof(Crate) == 192);

inline constexpr Ptr<VirtualSlot> crate_vtable{0x80051000};  // [12]
inline constexpr Ptr<IndexPool> crate_pool{0x800B3380};      // 48 slots
inline constexpr Ptr<Crate> crates{0x800B3398};              // [48] removed at a lesson's start

// A frame of all crates.
constexpr GameRoutine<void(CpuState&)> eng_crates_update{0x80070598};
// Gives a crate's record back.
constexpr GameRoutine<void(Ptr<Crate> crate)> eng_crate_pool_free{0x80070658};
// Takes a record for a crate. Null: all 48 are in use.
constexpr GameRoutine<Ptr<Crate>()> eng_crate_pool_alloc{0x80070680};
// The nearest crate within squared distances; gives its own.
constexpr GameRoutine<u32(Ptr<Ram<Ptr<Crate>>> found, Ptr<ShortVector> point, u32 minimum, u32 maximum)>
    eng_crate_nearest{0x800706EC};
// The nearest crate of the wanted kinds.
constexpr GameRoutine<Ptr<Crate>(Ptr<ShortVector> point, u32 kinds)> eng_crate_search{0x80070830};
// As eng_crate_pool_alloc.
constexpr GameRoutine<Ptr<Crate>(u32)> eng_crate_alloc{0x80070FB4};
// As eng_crate_pool_free.
constexpr GameRoutine<void(Ptr<Crate> crate)> eng_crate_free{0x80070FFC};
// Makes an empty crate.
constexpr GameRoutine<Ptr<Crate>(Ptr<Crate> record, bool is_registered)> eng_crate_construct{0x8007102C};
// Prepares a record, once.
constexpr GameRoutine<void(Ptr<Crate> record)> eng_crate_default_construct{0x80071070};
// A frame of a crate: blinks, hovers, spins, explodes. True: it is gone.
constexpr GameRoutine<bool(CpuState&, Ptr<Crate> crate)> eng_crate_step{0x800717DC};
// Takes a crate out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<Crate> crate)> eng_crate_leave_world{0x80071A90};

// --- Contents --------------------------------------------------------------------------------------
// Makes a crate, or at once what is in it. Null: no crate stays.
constexpr GameRoutine<Ptr<Crate>(CpuState&, Ptr<LevelEntry> entry, Ptr<Actor> source, Ptr<Point> position)>
    eng_crate_create{0x800704B4};
// Sets a crate up by its contents. False: it has served and goes.
constexpr GameRoutine<bool(CpuState&, Ptr<Crate> crate, Ptr<LevelEntry> entry, Ptr<Actor> source, Ptr<Point> position)>
    eng_crate_init{0x80071114};

// --- Called by address alone -----------------------------------------------------------------------
// 2: its category.
constexpr GameRoutine<u32(Ptr<Crate>)> eng_crate_returns2{0x8007101C};
// 5.
constexpr GameRoutine<u32(Ptr<Crate>)> eng_crate_returns5{0x80071024};
// Destroys a crate; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Crate> crate, u32 flags)> eng_crate_destruct{0x800710B8};
// An old crate vanishes in a puff.
constexpr GameRoutine<void(CpuState&, Ptr<Crate> crate)> eng_crate_puff_away{0x800716B0};
// 0.
constexpr GameRoutine<u32(Ptr<Crate>)> eng_crate_returns0{0x80071AB0};
