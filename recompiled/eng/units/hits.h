// Blows between units: who is struck, stunned, thrown, and what touching things does.
#pragma once
#include "eng/units/unit.h"

// Starts, counts down and ends being stunned.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_stun_update{0x8005ACD0};
// Heals or hurts the unit point by point, as areas and kinds ask for.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_recover_step{0x8005B514};
// A blow lands: throws, shocks or spins the victim, by the attacker's kind. Stays on the interpreter: the cases are not
// known.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> attacker, Ptr<Actor> victim)> eng_unit_hit_apply{0x8005BC58};
// A frame of being thrown, shocked or spun.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_hit_reaction_step{0x8005BDE0};
// Starts such a reaction.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u32 reaction, u32 attacker_kind)> eng_unit_hit_reaction_start{
    0x8005C200};

// --- Contact ---------------------------------------------------------------------------------------
// What touching a unit, block, carrier or shot does to the unit.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<WorldObject> other)> eng_unit_think{0x800573C0};
// A half stunned unit loses its block and its partner.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_stun_unmount{0x800600C8};
// Remembers a thief that touched the unit.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, Ptr<Actor> other)> eng_unit_note_hitter{0x800628BC};
// The thief takes the unit's weapon, or ammunition when its own is better.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_clash{0x80062968};
// Lets the thief steal once it has turned to the unit, or forgets it.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_watch_object{0x80062B5C};

// --- Called by address alone -----------------------------------------------------------------------
// Takes damage, less for a team with a handicap.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u32 amount)> eng_object_hit{0x80059030};
// Whether the unit is hidden from another that seeks it.
constexpr GameRoutine<bool(Ptr<Actor> unit, Ptr<Actor> seeker, bool ignores_load)> eng_unit_hostile_test{0x8005A7E0};
// Strikes with one hand after the other. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Actor> unit)> eng_unit_throw_alternate{0x8005AB94};
// A unit is touched: remembers who shot, cries, may be knocked down.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, Ptr<WorldObject> other)> eng_unit_struck{0x8005FBAC};
// Strikes with both hands, up to three times in a row. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit_throw_pair{0x800602B4};
// Combo of three blows. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit3_throw_combo{0x80063484};
// Jumps with a blow. Gives the action `last_blow`.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit3_impulse_throw{0x8006365C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> hit_cases{0x8004F6B0};  // [40] by the attacker's kind
