// How units die, and what takes their place.
#pragma once
#include "eng/units/unit.h"

struct UnitMarker;

inline constexpr Ptr<Ram<u32>> debris_colours{0x800B03FC};  // [62] 0x00bbggrr by kind

// A unit dies: drops its weapon and ammunition, cries, and breaks apart.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_die{0x8005EF14};
// Breaks a dead unit into two halves and debris.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_die_finish{0x8006214C};

// --- What comes next -------------------------------------------------------------------------------
// Gives a unit the weapon and the carrier that its kind starts with.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_object_destroyed{0x80058F74};
// Brings back the object of a marker, with sparkles, and frees the marker.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMarker> marker)> eng_object_spawn_from_record{0x8005C884};

// --- Called by address alone -----------------------------------------------------------------------
// Plays the dying motion, then bursts into coloured debris.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_death_burst{0x8005A86C};
// Dies, and its weapon with it.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit6_die{0x80063FEC};
// Dies, and its weapon with it.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit7_die{0x80064AB8};
// Makes a new unit of a dead or waiting one nearby; ends itself.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit7_frame_step{0x80064B18};
