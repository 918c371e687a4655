// Damage and healing, stunned units, reactions to a blow, and the blows themselves.
#pragma once
#include "battle/units/unit.h"

struct Shot;

// Starts, counts down and ends being stunned.
void eng_unit_stun_update(CpuState&, Ptr<Actor> unit);
// Heals or hurts the unit point by point, as areas and kinds ask for.
void eng_unit_recover(CpuState&, Ptr<Actor> unit);
// A blow lands: throws, shocks or spins the victim, by the attacker's kind. Which kind does what is in the disc's code.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> attacker, Ptr<Actor> victim)> eng_unit_strike_victim{0x8005BC58};
// A frame of being thrown, shocked or spun.
void eng_unit_react_to_blow(CpuState&, Ptr<Actor> unit);
// Starts such a reaction.
void eng_unit_start_reaction(CpuState&, Ptr<Actor> unit, u32 reaction, u32 attacker_kind);

enum BlowClass : u32 { kPlainBlow, kStrongBlow, kGrabbingBlow };
// A blow starts from a node of the unit's model and lasts with the motion of that half. Null: there are too many shots.
Ptr<Shot> unit_start_blow(CpuState&, Ptr<Actor> unit, BlowClass, u16 node, s16 half);

// A combo has up to three blows. Who waits too long, or has no motion for the next, begins anew.
struct Blow {
    u16 action, nodes[2];
    s16 half;
};
Blow blow_of_combo(const Actor& unit);  // the next one; its action is 0 after the third
bool combo_is_over(const Actor& unit);
// Strikes, in turn with one motion and the other. Gives UnitAction bits.
u16 eng_unit_strike_in_turn(CpuState&, Ptr<Actor> unit);

// Neither hits nor the reactions to them do anything.
bool unit_is_protected(const Actor& unit);
// Stuns it at once.
void unit_stun(CpuState&, Ptr<Actor> unit);
// The carried block flies off; lift below 0 is up.
void unit_throw_block(CpuState&, Ptr<Actor> unit, u16 speed, s16 lift);
// The unit flies up and off in a direction.
void unit_bounce(Ptr<Actor> unit, u32 heading);
// The direction from one object to another, 0 to 4095.
u32 heading_between(const WorldObject& from, const WorldObject& to);
