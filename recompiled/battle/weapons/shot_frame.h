// A shot from its launch to its end: flight, hits, bounces, and the shots that it bursts into.
#pragma once
#include "battle/weapons/shot.h"

// --- On the ground ---------------------------------------------------------------------------------
// A shot that is in the ground bounces, rolls on or comes to rest.
void game_shot_ground_step(CpuState&, Ptr<Shot> shot);

// --- Bolts -----------------------------------------------------------------------------------------
// A bolt jumps to the next target and strikes it. False: it has ended.
bool game_shot_bolt_update(CpuState&, Ptr<Shot> shot);

// --- Launch ----------------------------------------------------------------------------------------
// Sends a shot off from the muzzle of its owner's weapon.
void game_shot_launch(CpuState&, Ptr<Shot> shot, s16 spread);
// Gives a shot the model of its kind, if it has one.
void shot_take_model(CpuState&, Ptr<Shot> shot);

// --- What follows a shot ---------------------------------------------------------------------------
// Leaves a blast where the shot is. Null: there are too many shots.
Ptr<Shot> shot_leave_blast(CpuState&, Ptr<Shot> shot);
// Leaves a flame or a puff behind a burning shot.
void game_shot_trail(CpuState&, Ptr<Shot> shot);
// A shot bursts into others, if its kind does that.
void game_shot_release_followups(CpuState&, Ptr<Shot> shot);
