// Blows of units: a sphere that goes with a node of the unit's model.
#pragma once
#include "eng/units/unit.h"
#include "game/weapons/shot.h"

// Lightning from a strike to a map object.
constexpr GameRoutine<void(Ptr<Shot> strike, Ptr<WorldObject> object)> game_strike_zap{0x8010B778};

// --- Called by address alone -----------------------------------------------------------------------
// The damage that a strike does; boosted ones can wrap.
constexpr GameRoutine<u8(Ptr<Shot> strike)> game_strike_damage{0x8010AE60};
// Ties a strike to a node of a unit's model and to a motion.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> strike, Ptr<Actor> unit, u16 node, s16 half)> game_strike_attach{
    0x8010AEA0};
// Sizes a strike by its node and puts it there.
constexpr GameRoutine<void(Ptr<Shot> strike)> game_strike_place_on_node{0x8010AF08};
// A strike's frame: hits, or moves on with the unit. False: it has ended.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> strike)> game_strike_update{0x8010B10C};
// Moves a strike with its node; ends it at the map's edge.
constexpr GameRoutine<void(Ptr<Shot> strike)> game_strike_follow_node{0x8010B270};
// Hits what the strike touches. True: it hit something.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> strike, bool strikes)> game_strike_pass{0x8010B464};
// Forgets an object that goes away; without its unit the strike ends.
constexpr GameRoutine<void(Ptr<Shot> strike, Ptr<WorldObject> object)> game_strike_drop_owner{0x8010B738};
// Hits all but the unit's own team. True: it touched something.
constexpr GameRoutine<bool(CpuState&, Ptr<Shot> strike, bool strikes)> game_strike_pass_team{0x8010B914};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> strike_cases{0x800C5AF0};  // [40] by kind of the striking unit
