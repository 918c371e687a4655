// Who belongs to whom: members, enemies and allies of a team, and the nearest of them.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

// Whether a unit belongs to an enemy.
bool eng_list2_members_contain(Ptr<Team> team, Ptr<Actor> unit);
// Whether an enemy drives a carrier.
bool eng_member_query_a(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is an enemy's.
bool eng_member_query_b(Ptr<Team> team, Ptr<Scenery> building);
// Whether a unit belongs to an ally.
bool eng_group_lists_contain(Ptr<Team> team, Ptr<Actor> unit);
// Whether an ally drives a carrier.
bool eng_member_query_c(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is an ally's.
bool eng_team_member_stat(Ptr<Team> team, Ptr<Scenery> building);
// Whether a unit belongs to the team.
bool eng_member_list_contains(Ptr<Team> team, Ptr<Actor> unit);
// Whether a member drives a carrier.
bool eng_member_query_d(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is the team's own.
bool eng_member_query_e(Ptr<Team> team, Ptr<Scenery> building);
// A member that the computer controls.
Ptr<Actor> eng_member_list_find_pose2(Ptr<Team> team, Ptr<Actor> except);
// The member that a player controls.
Ptr<Actor> eng_member_list_find_pose1(Ptr<Team> team);
// The member that a player's display shows.
Ptr<Actor> eng_member_list_any_w612(Ptr<Team> team);
// Another member that goes to the same point.
Ptr<Actor> eng_member_list_find_pair(Ptr<Team> team, Ptr<ShortVector> point, Ptr<Actor> except);
// The nearest unit of all teams that is of a kind and not hidden.
Ptr<Actor> eng_nearest_member_of_kind(CpuState&, Ptr<Actor> unit, u32 class_answer, s32 kind);
// The nearest member of the teams in a list, such as enemies.
Ptr<Actor> eng_owner_list_nearest(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Team>>> teams, Ptr<IndexPool> slots,
                                  s32 class_answer);
// The nearest member of a team within a squared distance.
Ptr<Actor> eng_member_list_nearest(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Actor>>> members, Ptr<IndexPool> slots,
                                   Ptr<Ram<u32>> distance);
// The newest member of the team's second record, four further on.
Ptr<Actor> eng_object_team_head(Ptr<Team> team);
// The nearest of these members of all other teams.
Ptr<Actor> eng_nearest_team_head(Ptr<Team> except, Ptr<ShortVector> point);
