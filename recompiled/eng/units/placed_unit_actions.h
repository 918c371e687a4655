// What units do that the level has placed: fire, take blocks, leap onto scenery.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"

// A placed unit's frame: sounds, motion, pushing out, landing and bouncing.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_update{0x80068B10};
// Kind 57 smokes the more, the weaker it is.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_object_smoke_step{0x8006992C};
// Kind 47 starts the focus scene unless it rides in a carrier.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_object_focus_step{0x80069A58};

// --- Actions ---------------------------------------------------------------------------------------
// Takes the block ahead, straight or 45 degrees to a side.
constexpr GameRoutine<bool(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_pick_up{0x80068610};
// Puts the carried block down ahead. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_put_down{0x80068788};
// Strikes scenery: tilts it, with sparks.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, Ptr<Scenery> scenery)> eng_object_hit_burst{0x800693E4};

// --- Clinging to scenery ---------------------------------------------------------------------------
// Throws the unit off its scenery, backwards onto the ground.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_object_settle{0x80069794};

// --- Called by address alone -----------------------------------------------------------------------
// Fires two shots. Gives the action `first_blow`.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_object1_fire{0x80067560};
// Fires two shots with a sound. Gives the action `first_blow`.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_object2_fire{0x80067734};
// Frame of a placed unit of class 3: leaps onto scenery, clings to it, lets go.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_object3_update{0x80067934};
// Fires two shots. Gives the action `first_blow`.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_object3_fire{0x80067B64};
// Places the carried block between the hands, or where it would go.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_object3_carry_pose{0x80067C54};
// Puts the block down; one thrown at shaken scenery is gone. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_object3_drop{0x800680F4};
// Does what `next_act` says; gives that handler's answer.
constexpr GameRoutine<u32(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_act{0x800687DC};
// Breaks the block ahead into crates.
constexpr GameRoutine<bool(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_smash_ahead{0x8006889C};
// Throws the block ahead into the air.
constexpr GameRoutine<bool(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_toss_ahead{0x80068A04};
// Destroys the block ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_destroy_ahead{0x80068A78};
// Steps a quarter turn to one side; gives the new direction.
constexpr GameRoutine<u16(Ptr<PlacedUnit> unit)> eng_placed_unit_sidestep_a{0x80068AD8};
// Steps a quarter turn to the other side; gives the new direction.
constexpr GameRoutine<u16(Ptr<PlacedUnit> unit)> eng_placed_unit_sidestep_b{0x80068AF4};
// Dies once: throws its block away and starts the dying motion.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_die{0x800691F0};
// Fires up to three salvos in a row. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<PlacedUnit> unit)> eng_object4_fire{0x80069BD4};
