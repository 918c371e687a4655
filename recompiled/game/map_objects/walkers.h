// Motions and blows of map objects with legs.
#pragma once
#include "game/map_objects/map_object.h"

struct MotionData;

// Range of frames of a walker's motion
struct WalkerFrames {
    Ram<u16> first;  // frame
    Ram<u16> last;   // frame
};
static_assert(sizeof(WalkerFrames) == 4);

inline constexpr Ptr<Ram<Ptr<MotionData>>> map_object_motion{0x80118084};     // packed poses of walkers
inline constexpr Ptr<Ram<Ptr<MotionData>>> map_object_81_motion{0x80118088};  // packed poses of the giant walker
// 0 or -1: the next blow is motion 6 or 7; all walkers share it
inline constexpr Ptr<Ram<s32>> walker_blow_side{0x80117408};

// Starts a motion of the body (0) or an action (1).
constexpr GameRoutine<void(Ptr<Walker> walker, u32 motion, u16 slot, bool repeats, bool runs_forward)>
    game_mapobj_g_slot_set{0x800FC334};
// Moves both motions on and poses the model.
constexpr GameRoutine<void(Ptr<Walker> walker)> game_mapobj_g_anim_step{0x800FC3C8};
// A blow hits what it reaches; one motion dents the ground.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker)> game_mapobj_g_strike_step{0x800FC57C};
// As game_mapobj_g_slot_set.
constexpr GameRoutine<void(Ptr<GiantWalker> giant, u32 motion, u16 slot, bool repeats, bool runs_forward)>
    game_mapobj_j_slot_set{0x800FF69C};
// Moves both motions on, poses the model and turns its first part.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_anim_step{0x800FF730};

// --- Called by address alone -----------------------------------------------------------------------
// Chooses a walker's motions by its driver, poses it and strikes.
constexpr GameRoutine<void(CpuState&, Ptr<Walker> walker)> game_mapobj_g_animate{0x800FC008};
// Chooses its motions by driver and load, and poses it.
constexpr GameRoutine<void(CpuState&, Ptr<GiantWalker> giant)> game_mapobj_j_animate{0x800FF454};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<WalkerFrames> walker_frames{0x801173C4};  // [11] by motion
inline constexpr Ptr<Ram<u16>> walker_part_masks{0x801173F0};  // [11] by motion: parts that it poses
inline constexpr Ptr<Ram<u16>> giant_part_masks{0x8011740C};   // [11] by motion: parts that it poses, 16 of 25
