#include "battle/teams/searches.h"

#include "battle/blocks/team_base.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/members.h"
#include "battle/teams/start.h"
#include "battle/units/unit_type.h"

// --- Who belongs to whom ---------------------------------------------------------------------------

bool eng_team_is_own_unit(Ptr<Team> team, Ptr<Actor> unit) {
    return eng_team_member_slot(team, unit) != IndexPool::kNone;
}

static bool contain(const named_by<Team>& some, Ptr<Actor> unit) {
    for (const Ptr<Team> team : some)
        if (eng_team_is_own_unit(team, unit)) return true;
    return false;
}
bool eng_team_is_enemys_unit(Ptr<Team> team, Ptr<Actor> unit) { return contain(enemies_of(team), unit); }
bool eng_team_is_allys_unit(Ptr<Team> team, Ptr<Actor> unit) { return contain(allies_of(team), unit); }

// An empty carrier is nobody's.
bool eng_team_is_enemys_carrier(Ptr<Team> team, Ptr<MapObject> carrier) {
    return carrier->driver && eng_team_is_enemys_unit(team, carrier->driver);
}
bool eng_team_is_allys_carrier(Ptr<Team> team, Ptr<MapObject> carrier) {
    return carrier->driver && eng_team_is_allys_unit(team, carrier->driver);
}
bool eng_team_is_own_carrier(Ptr<Team> team, Ptr<MapObject> carrier) {
    return carrier->driver && eng_team_is_own_unit(team, carrier->driver);
}

bool eng_team_is_own_building(Ptr<Team> team, Ptr<Scenery> building) {
    return team->base && team->base->building == building;
}
static bool own(const named_by<Team>& some, Ptr<Scenery> building) {
    if (!(building->flags & kSceneryIsBuilding)) return false;
    for (const Ptr<Team> team : some)
        if (eng_team_is_own_building(team, building)) return true;
    return false;
}
bool eng_team_is_enemys_building(Ptr<Team> team, Ptr<Scenery> building) { return own(enemies_of(team), building); }
bool eng_team_is_allys_building(Ptr<Team> team, Ptr<Scenery> building) { return own(allies_of(team), building); }

// --- Members ---------------------------------------------------------------------------------------

template <class Fits>
static Ptr<Actor> find_member(Ptr<Team> team, Fits fits) {
    for (const Ptr<Actor> unit : members_of(team))
        if (fits(unit)) return unit;
    return {};
}

Ptr<Actor> eng_team_players_member(Ptr<Team> team) {
    return find_member(team, [](Ptr<Actor> unit) { return unit->controller == kControllerPlayer; });
}
Ptr<Actor> eng_team_computers_member(Ptr<Team> team, Ptr<Actor> except) {
    return find_member(team,
                       [&](Ptr<Actor> unit) { return unit != except && unit->controller == kControllerComputer; });
}
Ptr<Actor> eng_team_shown_member(Ptr<Team> team) {
    return find_member(team, [](Ptr<Actor> unit) { return bool(unit->player); });
}
Ptr<Actor> eng_team_member_with_same_goal(Ptr<Team> team, Ptr<ShortVector> point, Ptr<Actor> except) {
    return find_member(team, [&](Ptr<Actor> unit) {
        const Point& goal = unit->mind.goal_point;
        return unit != except && goal.x == point->x && goal.y == point->y && goal.z == point->z;
    });
}

// --- The nearest -----------------------------------------------------------------------------------

constexpr u32 kAnyDistance = 0xFFFFFFFF;
static bool is_out_of_play(Ptr<Actor> unit) { return unit->state & (kActorIsDead | kActorIsGone); }

// Of equally near ones the first is kept.
struct Nearest {
    Ptr<Actor> unit;
    u32 distance = kAnyDistance;

    void offer(Ptr<Actor> other, u32 its_distance) {
        if (its_distance < distance) unit = other, distance = its_distance;
    }
};

Ptr<Actor> eng_nearest_member(CpuState& cpu, Ptr<Actor> unit, Ptr<Ram<Ptr<Actor>>> members, Ptr<IndexPool> slots,
                              Ptr<Ram<u32>> distance) {
    cpu_enter(cpu);
    Nearest nearest{{}, *distance};
    for (const Ptr<Actor> other : named_by(slots, members)) {
        if (other == unit) continue;
        if (other->owner != unit->owner && (object_is_hidden_from(cpu, other, unit, false) || other->inflation))
            continue;
        if (!is_out_of_play(other)) nearest.offer(other, ground_distance_squared(unit->position, other->position));
    }
    *distance = nearest.distance;
    return nearest.unit;
}

Ptr<Actor> eng_nearest_member_of_teams(CpuState& cpu, Ptr<Actor> unit, Ptr<Ram<Ptr<Team>>> teams, Ptr<IndexPool> slots,
                                       s32 detail) {
    cpu_enter(cpu);
    Nearest nearest;
    const StackLocal<Ram<u32>> distance(cpu);
    for (const Ptr<Team> team : named_by(slots, teams)) {
        *distance = kAnyDistance;
        const Ptr<Actor> other =
            eng_nearest_member(cpu, unit, FIELD(team, members), FIELD(team, member_slots), distance);
        if (other && (detail == -1 || object_detail(cpu, other) == u32(detail))) nearest.offer(other, *distance);
    }
    return nearest.unit;
}

Ptr<Actor> eng_nearest_unit_of_kind(CpuState& cpu, Ptr<Actor> unit, u32 detail, s32 kind) {
    cpu_enter(cpu);
    Nearest nearest;
    for (u32 team = 0; team < *team_count; ++team) {
        for (const Ptr<Actor> other : members_of(teams + team)) {
            if (other == unit || object_detail(cpu, other) != detail) continue;
            if (object_is_hidden_from(cpu, other, unit, false) || is_out_of_play(other)) continue;
            if (kind == -1 || other->type->number == u32(kind))
                nearest.offer(other, ground_distance_squared(unit->position, other->position));
        }
    }
    return nearest.unit;
}

Ptr<Actor> eng_team_prize(Ptr<Team> team) {
    const u32 number = team->number, added = first_added_team() + number;
    if (number >= first_added_team() || added >= *team_count) return {};
    return eng_team_first_member(teams + added);
}

Ptr<Actor> eng_nearest_prize(Ptr<Team> except, Ptr<ShortVector> point) {
    Nearest nearest;
    for (u32 team = 0; team < *level_teams; ++team) {
        if (teams + team == except) continue;
        const Ptr<Actor> prize = eng_team_prize(teams + team);
        if (prize) nearest.offer(prize, ground_distance_squared(*point, prize->position));
    }
    return nearest.unit;
}

static const TranslatedFunctions functions(kEng, {
    {0x800772E0, translated<eng_team_is_enemys_unit>},
    {0x80077378, translated<eng_team_is_enemys_carrier>},
    {0x800773A8, translated<eng_team_is_enemys_building>},
    {0x8007742C, translated<eng_team_is_allys_unit>},
    {0x800774C4, translated<eng_team_is_allys_carrier>},
    {0x800774F4, translated<eng_team_is_allys_building>},
    {0x80077578, translated<eng_team_is_own_unit>},
    {0x800775D8, translated<eng_team_is_own_carrier>},
    {0x80077608, translated<eng_team_is_own_building>},
    {0x800777E4, translated<eng_team_computers_member>},
    {0x80077858, translated<eng_team_players_member>},
    {0x800778C0, translated<eng_team_shown_member>},
    {0x80077924, translated<eng_team_member_with_same_goal>},
    {0x80077CEC, translated<eng_nearest_unit_of_kind>},
    {0x80077EFC, translated<eng_nearest_member_of_teams>},
    {0x8007802C, translated<eng_nearest_member>},
    {0x800781B8, translated<eng_team_prize>},
    {0x80078224, translated<eng_nearest_prize>},
});
