// How units move: speed, ground, steering and jumps.
#pragma once
#include "eng/units/unit.h"

inline constexpr Ptr<GroundKind> ground_kinds{0x800BB424};  // [11]

// How fast the unit can walk now, with its load and crate effect.
constexpr GameRoutine<u16(Ptr<Actor> unit)> eng_unit_top_speed{0x800521E8};
// Turns, drives, brakes and moves the unit, and keeps it in the unit area.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_motion_step{0x80054598};
// Reads how the ground under the unit acts on it.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_read_ground_kind{0x80054FA8};
// The same for a unit in the air.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_read_air_kind{0x800550BC};
// Bends the unit away from a point; a strong pull also moves it there.
constexpr GameRoutine<void(Ptr<Actor> unit, Ptr<ShortVector> point, u32 strength)> eng_object_force_from_point{
    0x8005C264};

// --- Steering --------------------------------------------------------------------------------------
// Turns at once to the target, or back to the direction of travel.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_face_target{0x800584E4};
// Jumps up, or along the ground's normal. Gives the action `jumps`.
constexpr GameRoutine<u16(Ptr<Actor> unit)> eng_unit_apply_impulse{0x80058A98};
// The acceleration of its kind.
constexpr GameRoutine<u16(Ptr<Actor> unit)> eng_unit_profile_speed{0x80058B6C};
// Jumps. Gives the action `jumps`.
constexpr GameRoutine<u16(Ptr<Unit> unit)> eng_unit_impulse_handler{0x8006212C};

// --- Called by address alone -----------------------------------------------------------------------
// Steers by the stick, turning no faster than its kind can.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_steer_limited{0x80058858};
// Steers by the stick without turning: for steps aside.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_steer{0x800589A4};
// Lets the unit coast.
constexpr GameRoutine<void(Ptr<Actor> unit)> eng_unit_stop_speed{0x80058A90};
// Share of its temperature that the unit keeps in a frame.
constexpr GameRoutine<u16(Ptr<Actor> unit)> eng_unit_profile_value30{0x80058B58};
// Goes a quarter turn to one side.
constexpr GameRoutine<void(Ptr<Unit> unit)> eng_unit_face_quarter_minus{0x8005EEDC};
// Goes a quarter turn to the other side.
constexpr GameRoutine<void(Ptr<Unit> unit)> eng_unit_face_quarter_plus{0x8005EEF8};
// Hovers while jump is held. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit6_hover_step{0x800648A0};
