// The door to the effects: shows one of 22 kinds at a point, or what a shot's launch, flight and burst look like.
#pragma once
#include "battle/weapons/shot.h"

enum EffectKind : u32 {
    kSpawnLift = 0,   // under who rises from the ground
    kSpawnTrail = 1,  // its vector: the way of the last frame
    kSpawnLaunch = 2,
    kSpawnHeavyLaunch = 3,
    kSpawnImpact = 4,
    kSpawnDust = 5,
    kSpawnFlakes = 6,  // its vector pushes them
    kSpawnPortal = 7,
    kSpawnSmallExplosion = 8,
    kSpawnGulp = 9,
    kSpawnBlockBreaks = 10,  // 10 to 12: their vector is the size of what breaks
    kSpawnMegaBlockBreaks = 11,
    kSpawnChestOpens = 12,
    kSpawnRedCube = 13,
    kSpawnBlueCube = 14,
    kSpawnSand = 15,
    kSpawnSpray = 16,
    kSpawnSteam = 18,
    kSpawnLaunchSmoke = 19,
    kSpawnSmoke = 20,
    kSpawnPieces = 21  // of a building; their vector pushes them
};
// Makes the effects of one of 22 kinds at a point, if it is visible.
void eng_effect_spawn(CpuState&, u32 kind, Ptr<Point> position, Ptr<ShortVector> vector);

// --- Of shots --------------------------------------------------------------------------------------
// Shows a small shot's impact.
void eng_effect_of_impact(CpuState&, u32, Ptr<Shot> shot);
// Shows that a shot is fired, by its kind.
void eng_effect_of_launch(CpuState&, Ptr<Shot> shot);
// Shows a shot's burst, by its kind.
void eng_effect_of_burst(CpuState&, Ptr<Shot> shot);
// Leaves a trail behind a shot whose kind has one.
void eng_effect_of_trail(CpuState&, Ptr<Shot> shot);
