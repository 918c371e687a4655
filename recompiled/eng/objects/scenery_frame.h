// Scenery that moves, is hit or wrecked. What rests takes no time.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"

struct VoiceSlot;

inline constexpr Ptr<Ram<u32>> blocker_count{0x800BDA44};  // always 0
// [6] objects that stop searches along a line; nobody enters any
inline constexpr Ptr<Ram<Ptr<WorldObject>>> blockers{0x800BDA48};
// [8] frames since the alarm of each team's base began; 0: silent
inline constexpr Ptr<Ram<u16>> base_alarm_times{0x800BDA60};
// [8] sound of each team whose base is under attack; 0 none
inline constexpr Ptr<Ram<Ptr<VoiceSlot>>> base_alarms{0x800BDA70};
// index of the scenery that was last looked at, whether it hangs in the air
inline constexpr Ptr<Ram<u32>> last_looked_at{0x800BDA94};

// A frame of scenery: falls, smokes, wobbles, sounds its alarm. True: it rests.
constexpr GameRoutine<bool(CpuState&, Ptr<Scenery> object)> eng_map_object_update{0x8008D9A4};
// Forgets all active scenery and the base builder.
constexpr GameRoutine<void()> eng_world_lists_reset{0x8008E25C};
// Wakes scenery: it is updated from the next frame on.
constexpr GameRoutine<void(Ptr<Scenery> object)> eng_active_list_add{0x8008F4B0};
// Lets it sleep.
constexpr GameRoutine<void(Ptr<Scenery> object)> eng_active_list_remove{0x8008F508};
// A frame of all active scenery; wakes what hangs in the air.
constexpr GameRoutine<void(CpuState&)> eng_map_objects_activate{0x8008F56C};
// The blocker on a line, if nearer than `found`. Nothing ever becomes a blocker.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<WorldObject> found, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                       Ptr<Ram<u32>> distance, Ptr<WorldObject> except, s32 height)>
    eng_segment_blocked{0x8008F6C4};
// A unit clings to it.
constexpr GameRoutine<void(Ptr<Scenery> scenery, Ptr<PlacedUnit> rider)> eng_object_set_linked192{0x8008FA24};
// The unit lets go, if it was the one.
constexpr GameRoutine<void(Ptr<Scenery> scenery, Ptr<PlacedUnit> rider)> eng_object_clear_linked192_if{0x8008FA4C};
// Squashes and stretches it. False: that is over.
constexpr GameRoutine<bool(Ptr<Scenery> object)> eng_object_squash_step{0x800912A0};
// Swings one of the three wobbles and lets it fade.
constexpr GameRoutine<void(Ptr<Scenery> object, u32 channel)> eng_object_wobble_step{0x80091314};

// --- Wrecks ----------------------------------------------------------------------------------------
// Blows scenery up: debris, crates, a crater, perhaps the end of its base.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object)> eng_world_object_wreck{0x8008E280};
// Throws out the blocks that are in it.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object)> eng_world_object_release_held{0x8008F898};
// Bases 1 to 3 take another key object; without one they collapse.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object)> eng_base_key_object_lost{0x80091180};

// --- Portals ---------------------------------------------------------------------------------------
// Brings a unit, or what it rides in, out beside a portal.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> portal, Ptr<Actor> unit)> eng_unit_place_beside_object{0x80090C28};

// --- Hits ------------------------------------------------------------------------------------------
// The bases of the other key objects count as attacked too.
constexpr GameRoutine<void(Ptr<Scenery> object)> eng_key_object_bases_alert{0x80090FBC};

// --- Called by address alone -----------------------------------------------------------------------
// Something hits scenery: damage, alarm, tilt, pieces.
constexpr GameRoutine<void(CpuState&, Ptr<Scenery> object, Ptr<WorldObject> other)> eng_world_object_hit{0x8008EB90};

// --- Its own data ----------------------------------------------------------------------------------
// offset of the shape of a block that falls out of a wreck
inline constexpr Ptr<Point> thrown_block_offset{0x800518F8};
