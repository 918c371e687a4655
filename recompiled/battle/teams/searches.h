// Who belongs to whom: members, enemies and allies of a team, and the nearest of them.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/objects/scenery.h"
#include "battle/teams/team.h"
#include "battle/units/unit.h"

// Whether a unit belongs to an enemy.
bool eng_team_is_enemys_unit(Ptr<Team> team, Ptr<Actor> unit);
// Whether an enemy drives a carrier.
bool eng_team_is_enemys_carrier(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is an enemy's.
bool eng_team_is_enemys_building(Ptr<Team> team, Ptr<Scenery> building);
// Whether a unit belongs to an ally.
bool eng_team_is_allys_unit(Ptr<Team> team, Ptr<Actor> unit);
// Whether an ally drives a carrier.
bool eng_team_is_allys_carrier(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is an ally's.
bool eng_team_is_allys_building(Ptr<Team> team, Ptr<Scenery> building);
// Whether a unit belongs to the team.
bool eng_team_is_own_unit(Ptr<Team> team, Ptr<Actor> unit);
// Whether a member drives a carrier.
bool eng_team_is_own_carrier(Ptr<Team> team, Ptr<MapObject> carrier);
// Whether a building is the team's own.
bool eng_team_is_own_building(Ptr<Team> team, Ptr<Scenery> building);
// A member that the computer controls.
Ptr<Actor> eng_team_computers_member(Ptr<Team> team, Ptr<Actor> except);
// The member that a player controls.
Ptr<Actor> eng_team_players_member(Ptr<Team> team);
// The member that a player's display shows.
Ptr<Actor> eng_team_shown_member(Ptr<Team> team);
// Another member that goes to the same point.
Ptr<Actor> eng_team_member_with_same_goal(Ptr<Team> team, Ptr<ShortVector> point, Ptr<Actor> except);
// The nearest unit of all teams that is of a kind (-1 any) and not hidden.
Ptr<Actor> eng_nearest_unit_of_kind(CpuState&, Ptr<Actor> unit, u32 detail, s32 kind);
// The nearest member of the teams in a list, such as enemies; detail -1: any.
Ptr<Actor> eng_nearest_member_of_teams(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Team>>> teams, Ptr<IndexPool> slots,
                                       s32 detail);
// The nearest member of a team within a squared distance.
Ptr<Actor> eng_nearest_member(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Actor>>> members, Ptr<IndexPool> slots,
                              Ptr<Ram<u32>> distance);
// What others capture from the team: the newest unit of the one that the level adds for it.
Ptr<Actor> eng_team_prize(Ptr<Team> team);
// The nearest prize of the other teams.
Ptr<Actor> eng_nearest_prize(Ptr<Team> except, Ptr<ShortVector> point);
