// Seats of map objects: who sits where, who drives, who works the weapon, and where a seat may turn to.
#pragma once
#include "battle/blocks/block.h"
#include "battle/map_objects/map_object.h"
#include "battle/units/unit.h"

// Forgets a rider, a towed block or an object it touched, that goes away.
void game_map_object_forget(Ptr<MapObject> carrier, Ptr<WorldObject> object);
// The unit's seat; -1: it does not ride there.
s32 game_carrier_seat_index(Ptr<MapObject> carrier, Ptr<Actor> unit);
// Seats a unit and says what the carrier is.
void game_carrier_seat_take(Ptr<MapObject> carrier, Ptr<Actor> unit, u32 seat);
// Frees a unit's seat; the driver becomes operator again.
void game_carrier_seat_release(CpuState&, Ptr<MapObject> carrier, Ptr<Actor> unit);
// How many seats are taken.
u32 game_carrier_seats_used(Ptr<MapObject> carrier);
// How many seats are free.
u32 game_carrier_seats_free(Ptr<MapObject> carrier);

// --- Turning seats and turrets ---------------------------------------------------------------------
// Turns the seats and puts the riders on them.
void game_carrier_turn_seats(Ptr<MapObject> carrier);
// The same turn the shorter way; 0 beyond a full one.
s16 game_carrier_shorter_turn(Ptr<MapObject>, s16 angle);
// Whether a seat may turn there.
bool game_carrier_seat_angle_allowed(Ptr<MapObject> carrier, u16 heading, u16 seat);
// Turns a free turret back, finds its pivot, springs back from shots.
void game_carrier_turn_turret(Ptr<MapObject> carrier);

// --- Who works it ----------------------------------------------------------------------------------
// The operator works the carrier: the first weapon is out for a second.
void game_carrier_start_work(CpuState&, Ptr<MapObject> carrier, Ptr<Actor> unit);
// The operator stops.
void game_carrier_stop_work(Ptr<MapObject> carrier, Ptr<Actor> unit);
// Whether the weapon that draws units in has hold of one.
bool carrier_pulls_somebody(Ptr<MapObject> carrier);
// Chooses the weapon of a carrier that is worked, and triggers it.
void game_carrier_work_weapon(CpuState&, Ptr<MapObject> carrier);
// Takes a free block in tow, if there is a driver and room.
bool game_carrier_take_block(CpuState&, Ptr<MapObject> carrier, Ptr<Block> block);
// The block's place in tow; -1 none.
s32 game_carrier_cargo_slot(Ptr<MapObject> carrier, Ptr<Block> block);
// Lets all blocks go.
void game_carrier_cargo_drop(Ptr<MapObject> carrier);
