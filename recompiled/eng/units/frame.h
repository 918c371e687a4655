// A unit's frame, from its arrival to the end of the match.
#pragma once
#include "eng/units/unit.h"

// A unit's frame: buttons, actions, ground, motion, springs and areas.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_update{0x800530E4};
// A unit's frame in full: timers, update, collisions, pick-ups, jets.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_frame_step{0x8005CFCC};

// --- Arrival ---------------------------------------------------------------------------------------
// Drops from the sky and lands. True: the unit has arrived.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit_arrival_step{0x80061180};

// --- The end of the match --------------------------------------------------------------------------
// The match is over: winners cheer, the others sulk, cameras go there.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_special_phase_step{0x80061910};

// --- Called by address alone -----------------------------------------------------------------------
// Arrives with sparks from above and shakes the player's view.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit2_arrival_step{0x80062E2C};
// Arrives with trails behind both hands.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit3_arrival_trails{0x800636E0};
// As every unit; its pump falls silent without a partner.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit4_frame_step{0x80063C18};
// Arrives hidden and shows itself on the ground.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit5_arrival_step{0x80063D3C};
// As every unit, but it never falls fast.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit6_frame_step{0x80063F6C};
// Spins up from the ground and hands its player on. True: it is done.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit6_lift_off_step{0x8006404C};
