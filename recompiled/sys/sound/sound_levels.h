// What a level can sound like: no more than that is loaded. Each step numbers what it has loaded for those who play it.
#pragma once
#include "sys/sound/sound_effects.h"

void sys_snd_level_setup(CpuState&);

// What the level has: a byte for each thing, not 0 for yes. Only while its sounds load.
struct LevelContents {
    Ram<Bytes> weapons;  // later also the groups that these belong to
    Ram<Bytes> map_objects;
    Ram<Bytes> units;
    Ram<Bytes> occasions;  // that units speak at
};
inline constexpr Ptr<LevelContents> level_contents{0x8004791C};
constexpr u32 kMapObjectTypes = 84, kUnitTypes = 62;

u16 side_of_team(u32 team);

void sys_sfx_load_effect_banks(CpuState&);
void sys_sfx_load_alt_bank(CpuState&);
void sys_sfx_load_variant_groups(CpuState&);
void sys_sfx_load_object_sounds(CpuState&);

// How a shot is spoken of, 0 to 5
struct ShotType;
u32 sys_snd_object_class(Ptr<ShotType>);
