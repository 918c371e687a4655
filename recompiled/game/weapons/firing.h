// A weapon's frame: when it fires, where its shots leave it, and how it pulls units in.
#pragma once
#include "game/weapons/weapon.h"

// Fires the shots of one trigger. False: not ready, ask again.
constexpr GameRoutine<bool(CpuState&, Ptr<Weapon> weapon)> game_obj264_fire{0x801027F4};
// A weapon's frame: fires, reloads, sounds, pulls. Always true: it stays.
constexpr GameRoutine<bool(CpuState&, Ptr<Weapon> weapon)> game_obj264_step{0x80103080};
// Whether the weapon can fire now: loaded, paid for, and free hands.
constexpr GameRoutine<bool(CpuState&, Ptr<Weapon> weapon)> game_object_state_test{0x8010356C};

// --- Muzzles ---------------------------------------------------------------------------------------
// Finds muzzles and exhausts in the holder's model.
constexpr GameRoutine<void(Ptr<Weapon> weapon)> game_obj264_find_mount_nodes{0x801037F0};
// Finds the nodes that shots leave from, by name.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_find_muzzles{0x8010394C};
// Finds the node that is seen in the hand.
constexpr GameRoutine<void(Ptr<Weapon> weapon)> game_obj264_find_named_nodes{0x80103C84};
// Finds where in the world the next shot starts.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_muzzle_point{0x80103D80};

// --- Pulling units in ------------------------------------------------------------------------------
// Begins to pull a unit in; null, or anything else, lets go.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon, Ptr<WorldObject> object)> game_ref_swap_248{0x801041F8};
// Draws the unit nearer, and takes it in when it is there.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_pull_step{0x801042C0};
// Smoke from both exhausts.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_intake_burst{0x801044F0};
// Now and then smoke around the muzzle.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_muzzle_puffs{0x801046B0};

// --- Called by address alone -----------------------------------------------------------------------
// The unit that it pulls is gone: it falls silent, and all blocks vanish.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon, Ptr<WorldObject> object)> game_obj264_ref_gone{0x801041A4};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> lob_cases{0x800C53D8};            // [75] by weapon type - 2
inline constexpr Text mount_muzzle_name_a{0x800C5514};           // model node, 6 characters compared
inline constexpr Text mount_muzzle_name_b{0x800C551C};           // 6 characters compared
inline constexpr Text exhaust_name{0x800C5524};                  // 6 characters compared
inline constexpr Text first_weapon_muzzle_name{0x800C552C};      // in a map object's model; 6 characters compared
inline constexpr Text second_weapon_muzzle_name{0x800C5534};     // likewise
inline constexpr Text muzzle_name{0x800C553C};                   // in the weapon's own model; 4 characters compared
inline constexpr Text other_muzzle_name{0x800C5544};             // for types 37, 40, 86 and 87; 4 characters compared
inline constexpr Text hand_node_name{0x800C554C};                // compared whole
inline constexpr Text unread_node_name{0x800C5558};              // compared whole
inline constexpr Ptr<Point> exhaust_smoke_velocity{0x800C5564};  // turned with the holder
inline constexpr Ptr<Point> muzzle_smoke_velocity{0x800C556C};   // turned with the holder
