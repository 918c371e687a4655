// A team's members, enemies, allies, points and base, and what it builds.
#pragma once
#include "battle/blocks/team_base.h"
#include "battle/teams/team.h"
#include "battle/units/unit.h"
#include "console/image_tables.h"

inline constexpr auto team_record_vtable = method_table<kEng, 0x800511A4, 3>;

// Clears a team at level start.
void eng_team_init(Ptr<Team> team, u32 number);
// Gives a team a base by its number.
void eng_team_take_base(Ptr<Team> team, u32 base);
// Gives a team a base, or none.
void eng_team_set_base(Ptr<Team> team, Ptr<TeamBase> base);
// Adds points, when they count in this match.
void eng_team_add_points(Ptr<Team> team, s32 points, bool always);
// Makes a team without members, once.
Ptr<Team> eng_team_construct(Ptr<Team> team);
// Teams get new units as long as the battle is about more than who is left.
bool teams_are_reinforced();
// A new unit of the team stands at its base. Null: there is no such kind, or no room for it.
Ptr<Unit> team_new_unit(CpuState&, Ptr<Team> team, u16 kind);
// A unit joins the team. False: all six places are taken.
bool eng_team_add_member(Ptr<Team> team, Ptr<Actor> unit);
// A unit leaves; a team without members is nobody's enemy any more.
bool eng_team_remove_member(Ptr<Team> team, Ptr<Actor> unit);
// Adds an enemy, never the team itself.
bool eng_team_add_enemy(Ptr<Team> team, Ptr<Team> enemy);
// Removes an enemy. False: it was none.
bool eng_team_remove_enemy(Ptr<Team> team, Ptr<Team> enemy);
// Adds an ally.
bool eng_team_add_ally(Ptr<Team> team, Ptr<Team> ally);
// The newest member. Null: none.
Ptr<Actor> eng_team_first_member(Ptr<Team> team);
// The member after this one, round and round.
Ptr<Actor> eng_team_next_member(Ptr<Team> team, Ptr<Actor> unit);
// A member's slot; 0xffff: it is none.
u32 eng_team_member_slot(Ptr<Team> team, Ptr<Actor> unit);
// The team with most points; null: there are no teams.
Ptr<Team> eng_team_with_most_points();

// --- What the team builds --------------------------------------------------------------------------
// [12] item at each place of the build menu, 0 none
inline constexpr Ptr<Ram<s8>> build_menu{0x800B9B60};

// The next free cell for what the team builds; -1: none.
s32 eng_team_next_build_cell(CpuState&, Ptr<Team> team);
// Where a builder has to stand, and which cells it fills from there.
void eng_team_build_plan(CpuState&, Ptr<Team> team, Ptr<Actor> builder, Ptr<UnitMind> mind);
// Starts the item at a place of the build menu.
void eng_team_start_item(CpuState&, Ptr<Team> team, Ptr<Actor> builder);
// Lets a team build freely, or not.
void eng_team_build_freely(CpuState&, Ptr<Team> team, bool is_on);
