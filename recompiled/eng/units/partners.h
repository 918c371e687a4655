// Units that hold each other, and units that ride in carriers.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

inline constexpr Ptr<Ram<Ptr<Actor>>> seat_marker_unit{0x800B03F8};  // the last unit that a seat marker was made for

// Forgets an object that goes away, wherever the unit refers to it.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<WorldObject> object)> eng_unit_drop_links{0x800572FC};
// Is held by another unit; without one it is thrown off the old.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Actor> holder)> eng_unit_attach{0x80058B80};
// Takes hold of another unit, or lets go of the one it has.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Actor> partner)> eng_object_set_partner{0x80058E40};
// A held unit struggles free; a dead partner is let go.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u16 pressed)> eng_unit_hold_struggle{0x8005AED4};
// Carries the partner along between the hands; turns back at the area's edge.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_carry_partner{0x80060C70};

// --- Carriers --------------------------------------------------------------------------------------
// Finds the nearest free seat that the unit may take, and marks it.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_choose_seat{0x80055174};
// Takes the seat; kinds 5 and 39 never do.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<MapObject> carrier, u32 seat)> eng_unit_board_carrier{
    0x800557A4};
// Gets off the carrier. A driver with cargo drops that first and stays.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_leave_carrier{0x80055878};

// --- Called by address alone -----------------------------------------------------------------------
// Whether the unit rides in nothing.
constexpr GameRoutine<bool(Ptr<Actor> unit)> eng_unit_is_uncarried{0x80055798};
// Forgets an object that goes away.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, Ptr<WorldObject> object)> eng_unit_forget_object{0x8005CF34};
// Inflates a hostile partner, mends a friendly one, else strikes. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit4_partner_action{0x800639FC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> throw_off_speed_cases{0x8004F470};     // [49] by kind - 13
inline constexpr Ptr<Ram<u32>> throw_off_decision_cases{0x8004F538};  // [49] by kind - 13
