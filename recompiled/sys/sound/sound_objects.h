// What objects have to say: units answer, cry and chatter. Each kind of object has its own recordings for each
// occasion.
#pragma once
#include "sdk/memory.h"
#include "sys/sound/sound_manager.h"

struct Actor;

// `occasion` is 0 to 70. Null: the unit keeps silent, or said this a moment ago.
Ptr<VoiceSlot> sys_sfx_speak(CpuState&, s16 occasion, Ptr<ShortVector> position, s16 volume, Ptr<Actor>);
void sys_sfx_chatter(CpuState&);  // once a frame: when nobody has spoken for a while, a unit chatters

void sys_shuffle_bytes(Bytes list, u32 count);  // 0 to count - 1, at most 24. Its last one is not the next list's first

void sys_snd_state_reset();  // nobody has spoken yet

// The kinds of lines that a team's units say, shuffled, and how far the team has come with them.
constexpr u32 kTeamLines = 5;
struct TeamLines {
    Ptr<Ram<u8>> position;  // kTeamLines: to be shuffled
    Bytes order;
};
TeamLines lines_of_team(u32 team);

// --- What a match has loaded ---------------------------------------------------------------------

constexpr u32 kObjectKinds = 70, kOccasions = 71, kSpeakingKinds = 10;
constexpr u32 kSidesAsKinds = 62;  // from here on: in battles of the players' own, who speaks is a side and not a unit

struct ObjectSoundEntry {
    Ram<u16> sound, is_loaded;
};
struct ObjectSoundRule {
    Ram<u8> unused[2];
    Ram<u8> seconds;  // before the same may be heard again
    Ram<s8> effect;   // below 0: one that is seen with the sound
};

struct ObjectSounds {
    ObjectSoundEntry entries[kSpeakingKinds][kOccasions + 1];
    Ram<s16> row[kObjectKinds];  // in these entries; -1: the kind has nothing to say
    ObjectSoundRule rules[kOccasions];
    Ram<u8> chatter_order[7], unused;
    Ram<u16> first_file[kObjectKinds];
};
static_assert(sizeof(ObjectSounds) == 0x80046514 - 0x80045798);
inline constexpr Ptr<ObjectSounds> object_sounds{0x80045798};
