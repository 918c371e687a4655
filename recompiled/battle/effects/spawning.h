// The door to the effects: shows one of 22 kinds at a point, or what a shot's launch, flight and burst look like.
#pragma once
#include "battle/weapons/shot.h"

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
