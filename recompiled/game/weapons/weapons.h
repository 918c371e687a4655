// Makes weapons, gives them to their holders, and tells what they can do.
#pragma once
#include "game/weapons/weapon.h"

inline constexpr Ptr<VirtualSlot> weapon_vtable{0x800C5578};  // [12]

// Empties the pool of weapons at level load.
constexpr GameRoutine<void()> game_obj264_pool_reset{0x80100B3C};
// Takes memory for the level's 28 weapons.
constexpr GameRoutine<void()> game_obj264_init{0x80100B64};
// Takes a record for a weapon; look first whether one is free.
constexpr GameRoutine<Ptr<Weapon>()> game_obj264_pool_alloc{0x80100BEC};
// A frame of all weapons.
constexpr GameRoutine<void(CpuState&)> game_obj264_update_all{0x80100C34};
// Gives a weapon's record back.
constexpr GameRoutine<void(Ptr<Weapon> weapon)> game_obj264_pool_free{0x80100D04};
// Prepares a record, once.
constexpr GameRoutine<void(Ptr<Weapon> record)> game_obj264_default_setup{0x80102254};
// Makes a weapon without type and holder.
constexpr GameRoutine<Ptr<Weapon>(Ptr<Weapon> record, bool is_registered)> game_obj264_construct{0x801022B4};
// Gives a new weapon type, model and muzzles. False: there is no such weapon.
constexpr GameRoutine<bool(CpuState&, Ptr<Weapon> weapon, Ptr<WeaponType> type, bool without_ammunition)>
    game_object_take_type{0x801025E4};
// Takes a weapon out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon)> game_obj264_leave_world{0x801036EC};
// The number of the weapon's type.
constexpr GameRoutine<u16(Ptr<Weapon> weapon)> game_object_type_id{0x8010370C};
// Memory from the bottom of the heap, 0 when there is no room.
constexpr GameRoutine<u32(u32 size)> game_heap_alloc{0x80103720};
// As game_obj264_pool_alloc.
constexpr GameRoutine<Ptr<Weapon>(u32)> game_obj264_alloc{0x80103748};
// As game_obj264_pool_free.
constexpr GameRoutine<void(Ptr<Weapon> weapon)> game_obj264_free{0x80103768};
// Gives a weapon its holder; null changes nothing.
constexpr GameRoutine<void(Ptr<Weapon> weapon, Ptr<HoldingObject> holder)> game_object_set_212{0x80103788};
// How fast its shots leave it.
constexpr GameRoutine<u16(Ptr<Weapon> weapon)> game_object_shot_speed{0x801037B0};
// How near a target may be: least range, or the blast's radius.
constexpr GameRoutine<u32(Ptr<Weapon> weapon)> game_object_profile_value{0x80104174};
// Seconds until a time bomb goes off; -1: it is none, or does not run.
constexpr GameRoutine<s32(Ptr<Weapon> weapon)> game_object_is_type11{0x80104490};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a weapon; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Weapon> weapon, u32 flags)> game_obj264_destruct{0x80102324};
// 4: its category.
constexpr GameRoutine<u32(Ptr<Weapon>)> game_method_return_4{0x801037E0};
// 5.
constexpr GameRoutine<u32(Ptr<Weapon>)> game_method_return_5{0x801037E8};
// 0.
constexpr GameRoutine<u32(Ptr<Weapon>)> game_method_return_0a{0x80103D70};
// 0.
constexpr GameRoutine<u32(Ptr<Weapon>)> game_method_return_0b{0x80103D78};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> weapon_model_cases{0x800C5308};  // [51] by weapon type - 37
