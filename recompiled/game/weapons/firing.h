// A weapon's frame: when it fires, where its shots leave it, and how it pulls units in.
#pragma once
#include "game/weapons/weapon.h"

// Fires the shots of one trigger. False: not ready, ask again.
bool game_obj264_fire(CpuState&, Ptr<Weapon> weapon);
// A weapon's frame: fires, reloads, sounds, pulls. Always true: it stays.
bool game_obj264_step(CpuState&, Ptr<Weapon> weapon);
// Whether the weapon can fire now: loaded, paid for, and free hands.
bool game_object_state_test(CpuState&, Ptr<Weapon> weapon);

// --- Muzzles ---------------------------------------------------------------------------------------
// Finds muzzles and exhausts in the holder's model.
void game_obj264_find_mount_nodes(Ptr<Weapon> weapon);
// Finds the nodes that shots leave from, by name.
void game_obj264_find_muzzles(CpuState&, Ptr<Weapon> weapon);
// Finds the node that is seen in the hand.
void game_obj264_find_named_nodes(Ptr<Weapon> weapon);
// Finds where in the world the next shot starts.
void game_obj264_muzzle_point(CpuState&, Ptr<Weapon> weapon);

// --- Pulling units in ------------------------------------------------------------------------------
// Begins to pull a unit in; null, or anything else, lets go.
void game_ref_swap_248(CpuState&, Ptr<Weapon> weapon, Ptr<WorldObject> object);
// Draws the unit nearer, and takes it in when it is there.
void game_obj264_pull_step(CpuState&, Ptr<Weapon> weapon);
// Smoke from both exhausts.
void game_obj264_intake_burst(CpuState&, Ptr<Weapon> weapon);
// Now and then smoke around the muzzle.
void game_obj264_muzzle_puffs(CpuState&, Ptr<Weapon> weapon);
