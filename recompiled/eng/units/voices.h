// What units say, and when.
#pragma once
#include "eng/units/unit.h"

struct VoiceSlot;

// [4] of each team: millisecond of its last arrival cry (sound 31)
inline constexpr Ptr<Ram<u32>> arrival_cry_times{0x800B04F4};

// Says the next line of its team, while no other line plays.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_voice_line{0x8005C5AC};
// Now and then says a line, in a battle of the players' own.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32, u16 side)> eng_unit_chatter{0x8005F210};
// Cries out when hurt, at most every six seconds.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32)> eng_unit_hurt_voice{0x8005F4C0};
// Boasts of a kill, by how it was done.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u8 hit_kind, u32)> eng_unit_death_voice{0x8005F5F4};

// --- Called by address alone -----------------------------------------------------------------------
// Says something, unless the unit still speaks. Null: it keeps silent.
constexpr GameRoutine<Ptr<VoiceSlot>(CpuState&, Ptr<Actor> unit, s16 sound, s16 volume, Ptr<ShortVector> position)>
    eng_unit_sound_play{0x8005B368};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> death_cry_cases{0x8004F8E8};  // [6] by kind of hit
