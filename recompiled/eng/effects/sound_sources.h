// Stretches of ground that sound, and puff while they are in sight.
#pragma once
#include "main/geometry.h"

struct IndexPool;
struct VoiceSlot;

// Stretch of ground that sounds and puffs
struct SoundSource {
    Point first;                // one end, y on the ground
    Point second;               // other end, same y
    Ram<s16> direction_x;       // of the pushed puffs, 4096 is 1.0
    Ram<s16> direction_z;       // likewise
    Ram<u32> unread;            // sixth word of its data
    Ram<Ptr<VoiceSlot>> sound;  // 0: it did not start
    Ram<u16> slot;              // in SoundSourcePool
    Ram<u16> unused;
};
static_assert(sizeof(SoundSource) == 32);

struct SoundSourceData {
    Ram<u32> first_x;   // low half
    Ram<u32> first_z;   // low half
    Ram<u32> second_x;  // low half
    Ram<u32> second_z;  // low half
    Ram<u32> heading;   // low 12 bits
    Ram<u32> unread;    // copied into the source
};
static_assert(sizeof(SoundSourceData) == 24);

inline constexpr Ptr<IndexPool> sound_source_pool{0x800B9D7C};  // as many slots as the level has sources, 4 at most
// in the heap; keeps its old value when the level has none
inline constexpr Ptr<Ram<Ptr<SoundSource>>> sound_sources{0x800BDA08};
inline constexpr Ptr<Ram<u32>> sound_source_size{0x800BDA14};  // 32

// Places a sound source on the ground and starts it.
constexpr GameRoutine<Ptr<SoundSource>(CpuState&, Ptr<SoundSource> source, Ptr<SoundSourceData> data)>
    eng_sound_source_place{0x800817BC};
// A visible source sends up two puffs.
constexpr GameRoutine<void(CpuState&, Ptr<SoundSource> source)> eng_sound_source_step{0x800818B8};
// Silences a source, if it sounds.
constexpr GameRoutine<void(Ptr<SoundSource> source)> eng_sound_source_stop{0x80081B6C};
// Starts a source's sound at its middle.
constexpr GameRoutine<void(CpuState&, Ptr<SoundSource> source)> eng_sound_source_start{0x80081B90};
// Makes room for the level's sound sources.
constexpr GameRoutine<void(u32 count)> eng_sound_sources_setup{0x80081D18};
// Takes a record for a sound source; null: four are in use.
constexpr GameRoutine<Ptr<SoundSource>()> eng_sound_source_alloc{0x80081DDC};
// Silences all sources.
constexpr GameRoutine<void()> eng_sound_sources_stop{0x8008369C};
// Starts the sound of all sources anew.
constexpr GameRoutine<void(CpuState&)> eng_sound_sources_restart{0x80083730};
