// Who belongs to whom: members, enemies and allies of a team, and the nearest of them.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

// Whether a unit belongs to an enemy.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Actor> unit)> eng_list2_members_contain{0x800772E0};
// Whether an enemy drives a carrier.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<MapObject> carrier)> eng_member_query_a{0x80077378};
// Whether a building is an enemy's.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Scenery> building)> eng_member_query_b{0x800773A8};
// Whether a unit belongs to an ally.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Actor> unit)> eng_group_lists_contain{0x8007742C};
// Whether an ally drives a carrier.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<MapObject> carrier)> eng_member_query_c{0x800774C4};
// Whether a building is an ally's.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Scenery> building)> eng_team_member_stat{0x800774F4};
// Whether a unit belongs to the team.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Actor> unit)> eng_member_list_contains{0x80077578};
// Whether a member drives a carrier.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<MapObject> carrier)> eng_member_query_d{0x800775D8};
// Whether a building is the team's own.
constexpr GameRoutine<bool(Ptr<Team> team, Ptr<Scenery> building)> eng_member_query_e{0x80077608};
// A member that the computer controls.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team, Ptr<Actor> except)> eng_member_list_find_pose2{0x800777E4};
// The member that a player controls.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team)> eng_member_list_find_pose1{0x80077858};
// The member that a player's display shows.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team)> eng_member_list_any_w612{0x800778C0};
// Another member that goes to the same point.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team, Ptr<ShortVector> point, Ptr<Actor> except)> eng_member_list_find_pair{
    0x80077924};
// The nearest unit of all teams that is of a kind and not hidden.
constexpr GameRoutine<Ptr<Actor>(CpuState&, Ptr<Actor> unit, u32 class_answer, s32 kind)> eng_nearest_member_of_kind{
    0x80077CEC};
// The nearest member of the teams in a list, such as enemies.
constexpr GameRoutine<Ptr<Actor>(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Team>>> teams, Ptr<IndexPool> slots,
                                 s32 class_answer)>
    eng_owner_list_nearest{0x80077EFC};
// The nearest member of a team within a squared distance.
constexpr GameRoutine<Ptr<Actor>(CpuState&, Ptr<Actor> unit, Ptr<Ram<Ptr<Actor>>> members, Ptr<IndexPool> slots,
                                 Ptr<Ram<u32>> distance)>
    eng_member_list_nearest{0x8007802C};
// The newest member of the team's second record, four further on.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> team)> eng_object_team_head{0x800781B8};
// The nearest of these members of all other teams.
constexpr GameRoutine<Ptr<Actor>(Ptr<Team> except, Ptr<ShortVector> point)> eng_nearest_team_head{0x80078224};
