// Seats of map objects: who sits where, who drives, who works the weapon, and where a seat may turn to.
#pragma once
#include "eng/units/unit.h"
#include "game/blocks/block.h"
#include "game/map_objects/map_object.h"

// Forgets a rider, or an object it touched, that goes away.
constexpr GameRoutine<void(Ptr<MapObject> carrier, Ptr<Actor> unit)> game_carrier_clear_rider{0x800F0C64};
// The unit's seat; -1: it does not ride there.
constexpr GameRoutine<s32(Ptr<MapObject> carrier, Ptr<Actor> unit)> game_carrier_seat_index{0x800F0CDC};
// Seats a unit and says what the carrier is.
constexpr GameRoutine<void(Ptr<MapObject> carrier, Ptr<Actor> unit, u32 seat)> game_carrier_seat_take{0x800F1480};
// Frees a unit's seat; the driver becomes operator again.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> carrier, Ptr<Actor> unit)> game_carrier_seat_release{0x800F1660};
// How many seats are taken.
constexpr GameRoutine<u32(Ptr<MapObject> carrier)> game_carrier_seats_used{0x800F35A4};
// How many seats are free.
constexpr GameRoutine<u32(Ptr<MapObject> carrier)> game_carrier_seats_free{0x800F36DC};

// --- Turning seats and turrets ---------------------------------------------------------------------
// Turns the seats and puts the riders on them.
constexpr GameRoutine<void(Ptr<MapObject> carrier)> game_carrier_seats_update{0x800F1D58};
// The same turn the shorter way; 0 beyond a full one.
constexpr GameRoutine<s16(Ptr<MapObject>, s16 angle)> game_angle_wrap{0x800F2514};
// Whether a seat may turn there.
constexpr GameRoutine<bool(Ptr<MapObject> carrier, u16 heading, u16 seat)> game_carrier_seat_angle_allowed{0x800F2584};
// Turns a free turret back, finds its pivot, springs back from shots.
constexpr GameRoutine<void(Ptr<MapObject> carrier)> game_carrier_turret_step{0x800F25FC};

// --- Who works it ----------------------------------------------------------------------------------
// The operator works the carrier: the first weapon is out for a second.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> carrier, Ptr<Actor> unit)> game_carrier_user_flag_set{0x800F28E4};
// The operator stops.
constexpr GameRoutine<void(Ptr<MapObject> carrier, Ptr<Actor> unit)> game_carrier_user_flag_clear{0x800F2948};
// Chooses the weapon of a carrier that is worked, and triggers it.
constexpr GameRoutine<void(CpuState&, Ptr<MapObject> carrier)> game_carrier_operator_step{0x800F2994};
// Takes a free block in tow, if there is a driver and room.
constexpr GameRoutine<bool(CpuState&, Ptr<MapObject> carrier, Ptr<Block> block)> game_carrier_take_obj240{0x800F322C};
// The block's place in tow; -1 none.
constexpr GameRoutine<s32(Ptr<MapObject> carrier, Ptr<Block> block)> game_carrier_cargo_slot{0x800F3330};
// Lets all blocks go.
constexpr GameRoutine<void(Ptr<MapObject> carrier)> game_carrier_cargo_drop{0x800F3374};

// --- Called by address alone -----------------------------------------------------------------------
// Whether the carrier is hidden from a unit that seeks it.
constexpr GameRoutine<bool(Ptr<MapObject> carrier, Ptr<Actor> seeker, bool ignores_load)> game_carrier_charge_ready_for{
    0x800F35F0};
