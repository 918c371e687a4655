// A team, or a side that the level adds.
#pragma once
#include "battle/objects/pools.h"

struct Actor;
struct ObjectMarker;
struct TeamBase;
struct Unit;

constexpr u16 kSideNeutral = 3, kSideOfOthers = 7, kSideNobody = 9;
constexpr u32 kFirstAddedTeam = 4;  // as levels count the teams that they add; see first_added_team()
constexpr u32 kMostTeams = 8;
constexpr u32 kMostMembers = 4;  // that a level fills a team up to

// A team, or a side that the level adds
struct Team {
    Ram<u32> side;                        // colour and voices; units copy it
    Ram<s32> building_item;               // 1-based number of a level slot; before a start menu position
    Ram<Ptr<Actor>> builder;              // who builds it; 0 when it leaves the team
    Ram<s32> build_cell;                  // next free cell of the base; -1 none
    Ram<u32> has_lost;                    // out of the battle
    Ram<u32> spare[2];                    // cleared at each level start
    Ram<Ptr<Unit>> leader;                // the player's own unit; 0: no alarm
    Ram<Ptr<ObjectMarker>> order_marker;  // over the goal of its last order
    Ram<s32> score;                       // decides battles for points
    Ram<s16> arrival_heading;             // of new units; -4096 keeps theirs
    Ram<s16> battle_goal;                 // copy of the option; -1 at construction
    Ram<u16> last_chatter;                // in 32-frame ticks; 32000 at construction
    Ram<u16> unused;
    Ram<Ptr<Actor>> announcer;   // builder that announces the item
    Ram<u32> number;             // its own, 0 to 7
    Ram<Ptr<Actor>> members[6];  // by slot; a free place is 0
    IndexPool member_slots;      // used: how many units the team has
    Ram<Ptr<Team>> enemies[8];   // by slot
    IndexPool enemy_slots;
    Ram<Ptr<Team>> allies[8];  // by slot
    IndexPool ally_slots;
    Ram<Ptr<TeamBase>> base;  // 0 none
    Ram<u32> builds_freely;
    Ram<Ptr<VirtualSlot>> vtable;  // at the end
};
static_assert(sizeof(Team) == 228);

// Those who joined last come first.
inline named_by<Actor> members_of(Ptr<Team> team) { return {FIELD(team, member_slots), FIELD(team, members)}; }
inline named_by<Team> enemies_of(Ptr<Team> team) { return {FIELD(team, enemy_slots), FIELD(team, enemies)}; }
inline named_by<Team> allies_of(Ptr<Team> team) { return {FIELD(team, ally_slots), FIELD(team, allies)}; }

inline constexpr Ptr<Ram<u32>> side_colours{0x800BA5B4};    // [10] 0x00bbggrr by side; 3, 7 and 9 are used for others
inline constexpr Ptr<Team> teams{0x800BAC58};               // [8] the added ones behind the level's own
inline constexpr Ptr<Ram<u32>> teams_in_match{0x800BC320};  // that play: as many as wanted, at most level_teams
inline constexpr Ptr<Ram<u32>> level_teams{0x800BDFBC};     // that the level has room for
inline constexpr Ptr<Ram<u32>> team_count{0x800BDFC4};      // teams in use, added ones too
