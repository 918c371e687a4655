// A weapon's frame: when it fires, where its shots leave it, and how it pulls units in.
#pragma once
#include "battle/weapons/weapon.h"

// Fires the shots of one trigger. False: it was not ready.
bool game_weapon_fire(CpuState&, Ptr<Weapon> weapon);
// A weapon's frame: fires, reloads, sounds, pulls. Always true: it stays.
bool game_weapon_update(CpuState&, Ptr<Weapon> weapon);
// Whether the weapon can fire now: loaded, paid for, and free hands.
bool game_weapon_can_fire(CpuState&, Ptr<Weapon> weapon);

// --- Muzzles ---------------------------------------------------------------------------------------
// Finds the nodes that shots leave from, by name.
void game_weapon_find_muzzles(CpuState&, Ptr<Weapon> weapon);
// Finds the node that is seen in the hand.
void game_weapon_find_hand_node(Ptr<Weapon> weapon);
// Finds where in the world the next shot starts.
void game_weapon_find_muzzle_point(CpuState&, Ptr<Weapon> weapon);

// --- Pulling units in ------------------------------------------------------------------------------
// Begins to pull a unit in; null, or anything else, lets go.
void game_weapon_set_pulled(CpuState&, Ptr<Weapon> weapon, Ptr<WorldObject> object);
// Draws the unit nearer, and takes it in when it is there.
void game_weapon_pull(CpuState&, Ptr<Weapon> weapon);
// Now and then smoke around the muzzle.
void game_weapon_smoke_at_muzzle(CpuState&, Ptr<Weapon> weapon);
