// Scenery that moves, is hit or wrecked. What rests takes no time.
#pragma once
#include "battle/objects/scenery.h"
#include "battle/units/unit.h"

struct VoiceSlot;

// [8] frames since the alarm of each team's base began; 0: silent
inline constexpr Ptr<Ram<u16>> base_alarm_times{0x800BDA60};
// [8] sound of each team whose base is under attack; 0 none
inline constexpr Ptr<Ram<Ptr<VoiceSlot>>> base_alarms{0x800BDA70};

// Forgets all active scenery and the base builder.
void eng_active_scenery_init();
// Wakes scenery: it is updated from the next frame on.
void eng_scenery_wake(Ptr<Scenery> object);
// Lets it sleep.
void eng_scenery_sleep(Ptr<Scenery> object);
// A frame of all active scenery; wakes what hangs in the air.
void eng_active_scenery_update(CpuState&);
// A unit clings to it.
void eng_scenery_set_rider(Ptr<Scenery> scenery, Ptr<PlacedUnit> rider);
// The unit lets go, if it was the one.
void eng_scenery_lose_rider(Ptr<Scenery> scenery, Ptr<PlacedUnit> rider);
// Brings a unit, or what it rides in, out beside a portal.
void eng_portal_bring_out(CpuState&, Ptr<Scenery> portal, Ptr<Actor> unit);

// Ends the alarm of its base, when it is a building.
void scenery_end_alarm(Ptr<Scenery> object);
// Makes it lean, away from a blow.
void scenery_lean(Ptr<Scenery> object, const SineCosine& away, s32 force);
// Pieces fly off the side where a blow hit it.
void scenery_throw_pieces(CpuState&, Ptr<Scenery> object, const SineCosine& away, s32 count);
// Blows scenery up: debris, crates, a crater, perhaps the end of its base.
void eng_scenery_wreck(CpuState&, Ptr<Scenery> object);
