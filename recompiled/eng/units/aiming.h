// Units and their targets: which one they pick, how the weapon follows it, and what weapon they hold.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/blocks/team_base.h"

struct Crate;

// Makes this the target, or none, and tells if it is in reach.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<WorldObject> target)> eng_unit_set_aim_object{0x80056DD0};

// --- Targets ---------------------------------------------------------------------------------------
// Whether the unit reaches exactly this cell of its base.
constexpr GameRoutine<bool(CpuState&, Ptr<Actor> unit, u32 cell)> eng_unit_at_base_cell{0x80057E00};
// Picks a target that suits the unit's weapon.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_pick_target{0x80057E74};
// The best object ahead of the searcher, by distance and angle.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<Actor> searcher, u32 distance, u32 near_radius, s16 half_angle,
                                       u32 categories, Ptr<TeamBase> base, Ptr<Team> spared_team)>
    eng_find_nearby_object{0x80057F64};

// --- Weapons ---------------------------------------------------------------------------------------
// Gives a unit a new weapon for its old one.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u8 weapon, bool without_ammunition, bool drops_old)>
    eng_unit_swap_held{0x80075668};
// A frame of holding a weapon: triggers it, ends the camouflage.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_object_held_update{0x800758DC};
// Puts the unit's weapon down as a crate. Null: none was made.
constexpr GameRoutine<Ptr<Crate>(CpuState&, Ptr<Actor> unit, bool is_thrown)> eng_unit_detach_held{0x80075930};

// --- Called by address alone -----------------------------------------------------------------------
// Turns the weapon toward the target within its limits.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, bool keeps_target)> eng_unit_aim_weapon{0x80055D38};
