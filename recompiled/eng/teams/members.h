// A team's members, enemies, allies, points and base, and what it builds.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/blocks/team_base.h"

inline constexpr Ptr<VirtualSlot> team_record_vtable{0x800511A4};  // [3]

// Clears a team at level start.
constexpr GameRoutine<void(Ptr<Team> team, u32 number)> eng_owner_lists_init{0x800764E8};
// Gives a team a base by its number.
constexpr GameRoutine<void(Ptr<Team> team, u32 base)> eng_owner_bind_base{0x80076564};
// Gives a team a base, or none.
constexpr GameRoutine<void(Ptr<Team> team, Ptr<TeamBase> base)> eng_owner_set_base{0x800765B8};
// Adds points, when they count in this match.
constexpr GameRoutine<void(Ptr<Team> team, s32 points, bool always)> eng_counter36_add{0x800765F0};
// Makes a team without members, once.
constexpr GameRoutine<Ptr<Team>(Ptr<Team> team)> eng_owner_lists_construct{0x80076624};
// A unit joins the team. False: all six places are taken.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Actor> unit)> eng_member_list_add{0x800767A0};
// A unit leaves; a team without members is nobody's enemy any more.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Actor> unit)> eng_owner_list_remove{0x800767F8};
// Adds an enemy, never the team itself.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Team> enemy)> eng_owner_list2_add{0x8007698C};
// Removes an enemy. False: it was none.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Team> enemy)> eng_owner_list_remove_item{0x800769E8};
// Adds an ally.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Team> ally)> eng_owner_list3_add{0x80076A70};
// The newest member. Null: none.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team)> eng_member_list_first{0x80076B50};
// The member after this one, round and round.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team, Ptr<Actor> unit)> eng_member_list_next_after{0x80076B78};
// A member's slot; 0xffff: it is none.
constexpr GameRoutine<u32(Ptr<Team> team, Ptr<Actor> unit)> eng_member_list_slot_of{0x80076C68};
// The team with most points; null: there are no teams.
constexpr GameRoutine<Ptr<Team>()> eng_team_top{0x800A4748};

// --- What the team builds --------------------------------------------------------------------------
// The next free cell for what the team builds; -1: none.
constexpr GameRoutine<s32(CpuState&, Ptr<Team> team)> eng_team_next_build_cell{0x80076CCC};
// Where a builder has to stand, and which cells it fills from there.
constexpr GameRoutine<void(CpuState&, Ptr<Team> team, Ptr<Actor> builder, Ptr<UnitMind> mind)> eng_team_build_plan{
    0x80076DDC};
// Starts the item at a place of the build menu.
constexpr GameRoutine<void(CpuState&, Ptr<Team> team, Ptr<Actor> builder)> eng_build_item_start{0x80077624};
// Lets a team build freely, or not.
constexpr GameRoutine<void(CpuState&, Ptr<Team> team, bool is_on)> eng_build_free_set{0x8007772C};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a team; flag 1 frees it.
constexpr GameRoutine<void(CpuState&, Ptr<Team> team, u32 flags)> eng_owner_lists_destruct{0x8007667C};

// --- Its own data ----------------------------------------------------------------------------------
// [12] item at each place of the build menu, 0 none. The build boxes search 32 places, into team_statistics
inline constexpr Ptr<Ram<s8>> build_menu{0x800B9B60};
