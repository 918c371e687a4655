// A shot from its launch to its end: flight, hits, bounces, and the shots that it bursts into.
#pragma once
#include "game/weapons/shot.h"

// Counts the fuse down. False: it has run out.
constexpr GameRoutine<bool(Ptr<Shot> shot)> game_shot_fuse_tick{0x80106754};
// Lets the air slow a shot down.
constexpr GameRoutine<void(Ptr<Shot> shot)> game_shot_drag{0x8010782C};

// --- On the ground ---------------------------------------------------------------------------------
// A shot that is in the ground bounces, rolls on or comes to rest.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_ground_step{0x801067C0};

// --- Bolts -----------------------------------------------------------------------------------------
// A bolt jumps to the next target and strikes it. False: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> shot)> game_shot_bolt_update{0x801087E0};

// --- Launch ----------------------------------------------------------------------------------------
// Sends a shot off from the muzzle of its owner's weapon.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot, s16 spread)> game_shot_setup{0x80109388};
// An instant shot hits what is on its line, with beam and impact.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_trace{0x80109EFC};

// --- What follows a shot ---------------------------------------------------------------------------
// Leaves a flame or a puff behind a burning shot.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_trail{0x80109E50};
// A shot bursts into others, if its kind does that.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_release_followups{0x8010A754};

// --- Called by address alone -----------------------------------------------------------------------
// A shot's frame: flies, hits, bounces or bursts. False: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> shot)> game_shot_update{0x801056A8};
// Moves a shot: gravity, drag, and how it lies in the air.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> game_shot_ballistic_update{0x80107DD0};
// Whether the shot touches something; small ones tell who is hit.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> shot)> game_shot_hit_test{0x80108FF0};
// Gives a blast its kind and owner. Always true.
constexpr GameRoutine<bool(Ptr<Shot> blast, Ptr<ShotProfile> profile, Ptr<WorldObject> owner)> game_blast_init{
    0x8010BB4C};
// Hits once what the blast touches. Always false: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> blast)> game_blast_update{0x8010BB7C};
// Hits all that a blast or patch touches but the spared one. Always false.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> blast, bool strikes)> game_blast_strike{0x8010BBB8};
// Gives a burning patch its kind, owner and glow. Always true.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> patch, Ptr<ShotProfile> profile, Ptr<WorldObject> owner)>
    game_shot_glow_init{0x8010BD4C};
// A patch falls, burns and shrinks. False: it is out.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> patch)> game_shot_patch_update{0x8010BE04};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> strike_effect_offset{0x800C56E8};  // of the effects that a bolt puts on its victim
inline constexpr Ptr<Ram<u32>> level_shot_cases{0x800C56F0};   // [75] by weapon type - 2
inline constexpr Ptr<Ram<u32>> shot_look_cases{0x800C5820};    // [65] by shot kind
inline constexpr Ptr<Ram<u32>> impact_cases{0x800C5928};       // [73] by shot kind - 5
