// Who controls a unit: a player or the computer, the buttons pressed, and orders of the team.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "eng/views/view.h"

// Gives the unit to a team and puts it at the middle of its base.
constexpr GameRoutine<void(Ptr<Actor> unit, Ptr<Team> owner)> eng_unit_set_owner{0x80052180};
// A unit's frame while the battle stands still for a player who looks around.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_look_step{0x80052390};
// Turns the player's view, and starts and ends looking around.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Camera> camera, u16 pressed, u16 held)> eng_unit_look_start{
    0x80052A24};
// Fire or use was pressed: take, put down, throw or let go. Adds UnitAction bits.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Ram<u16>> request)> eng_unit_action_button{0x80052B30};
// Hands the unit to a player (1) or to the computer (2).
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u32 controller)> eng_unit_set_pose{0x80055A98};

// --- Called by address alone -----------------------------------------------------------------------
// Passes an order to a unit of the same team; gives its answer.
constexpr GameRoutine<u32(CpuState&, Ptr<Actor> sender, Ptr<Actor> receiver, u16 task, u32 threshold)>
    eng_unit_relay_event{0x80055BC8};
// Starts an ordered task, unless a player controls the unit.
constexpr GameRoutine<bool(CpuState&, Ptr<Actor> unit, Ptr<Actor> sender, u16 task, u32 threshold)> eng_unit_play_clip{
    0x80055C54};
