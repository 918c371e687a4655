// A team's members, enemies, allies, points and base, and what it builds.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/blocks/team_base.h"

inline constexpr Ptr<VirtualSlot> team_record_vtable{0x800511A4};  // [3]

// Clears a team at level start.
void eng_owner_lists_init(Ptr<Team> team, u32 number);
// Gives a team a base by its number.
void eng_owner_bind_base(Ptr<Team> team, u32 base);
// Gives a team a base, or none.
void eng_owner_set_base(Ptr<Team> team, Ptr<TeamBase> base);
// Adds points, when they count in this match.
void eng_counter36_add(Ptr<Team> team, s32 points, bool always);
// Makes a team without members, once.
Ptr<Team> eng_owner_lists_construct(Ptr<Team> team);
// Teams get new units as long as the battle is about more than who is left.
bool teams_are_reinforced();
// A new unit of the team stands at its base. Null: there is no such kind, or no room for it.
Ptr<Unit> team_new_unit(CpuState&, Ptr<Team> team, u16 kind);
// A unit joins the team. False: all six places are taken.
bool eng_member_list_add(Ptr<Team> team, Ptr<Actor> unit);
// A unit leaves; a team without members is nobody's enemy any more.
bool eng_owner_list_remove(Ptr<Team> team, Ptr<Actor> unit);
// Adds an enemy, never the team itself.
bool eng_owner_list2_add(Ptr<Team> team, Ptr<Team> enemy);
// Removes an enemy. False: it was none.
bool eng_owner_list_remove_item(Ptr<Team> team, Ptr<Team> enemy);
// Adds an ally.
bool eng_owner_list3_add(Ptr<Team> team, Ptr<Team> ally);
// The newest member. Null: none.
Ptr<Actor> eng_member_list_first(Ptr<Team> team);
// The member after this one, round and round.
Ptr<Actor> eng_member_list_next_after(Ptr<Team> team, Ptr<Actor> unit);
// A member's slot; 0xffff: it is none.
u32 eng_member_list_slot_of(Ptr<Team> team, Ptr<Actor> unit);
// The team with most points; null: there are no teams.
Ptr<Team> eng_team_top();

// --- What the team builds --------------------------------------------------------------------------
// [12] item at each place of the build menu, 0 none
inline constexpr Ptr<Ram<s8>> build_menu{0x800B9B60};

// The next free cell for what the team builds; -1: none.
s32 eng_team_next_build_cell(CpuState&, Ptr<Team> team);
// Where a builder has to stand, and which cells it fills from there.
void eng_team_build_plan(CpuState&, Ptr<Team> team, Ptr<Actor> builder, Ptr<UnitMind> mind);
// Starts the item at a place of the build menu.
void eng_build_item_start(CpuState&, Ptr<Team> team, Ptr<Actor> builder);
// Lets a team build freely, or not.
void eng_build_free_set(CpuState&, Ptr<Team> team, bool is_on);
