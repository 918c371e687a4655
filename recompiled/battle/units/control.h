// Who controls a unit: a player or the computer, the buttons pressed, and orders of the team.
#pragma once
#include "battle/teams/team.h"
#include "battle/units/unit.h"
#include "battle/views/view.h"

// Gives the unit to a team and puts it at the middle of its base.
void eng_unit_set_owner(Ptr<Actor> unit, Ptr<Team> owner);
// A unit's frame while the battle stands still for a player who looks around.
void eng_unit_look_update(CpuState&, Ptr<Actor> unit);
// Turns the player's view, and starts and ends looking around.
void eng_unit_turn_view(CpuState&, Ptr<Actor> unit, Ptr<Camera> camera, u16 pressed, u16 held);
// Fire or use was pressed: take, put down, throw or let go. Adds UnitAction bits.
void eng_unit_act_by_buttons(CpuState&, Ptr<Actor> unit, Ptr<Ram<u16>> request);

// --- Who decides -----------------------------------------------------------------------------------
enum DecisionsOfBank : u32 {  // records that every kind's bank has
    kDecisionsOfKind = 0,
    kDecisionsWhenThrownOff = 1,
    kDecisionsWithLure = 2,
    kDecisionsWhenStrong = 3,
    kDecisionsAtEnd = 4,  // of the battle
    kDecisionsOfPlayer = 5,
    kDecisionsWithTimeBomb = 6,
    kDecisionsWhenDizzy = 9
};
void unit_decide_by(Ptr<Actor> unit, u32 record);  // from now on
void unit_order(Ptr<Actor> unit, u32 record);      // as well, until the order ends
// How the order of a player shows and counts, by the task that carries it out
enum class OrderKind { other, friendly, special };
OrderKind kind_of_order(u32 order);
// Hands the unit to a player (1) or to the computer (2).
void eng_unit_set_controller(CpuState&, Ptr<Actor> unit, u32 controller);
