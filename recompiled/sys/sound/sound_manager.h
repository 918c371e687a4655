// The game's sounds: what is loaded into the sound chip's memory, and which voice plays what.
//
// A sound that is started gets a slot at once and is heard from the next sys_snd_update on. Who keeps a slot's address
// can move the sound and stop it.
#pragma once
#include "sdk/drawing/geometry.h"
#include "sdk/sound/sound_library.h"

void sys_snd_init(CpuState&);  // at every match and every screen of the front end
void sys_snd_shutdown();

struct VoiceSlot {
    Ram<u16> voice;         // of the chip: always the slot's own number
    Ram<s16> pitch;         // kNoSound: the slot is free
    ShortVector position;   // in the world
    Ram<s16> volume;        // up to 4095
    Ram<s16> next_sound;    // that the next update starts, or kNoSound
    Ram<u16> start_number;  // tells this sound from later ones in the slot

    bool is_free() const { return pitch == kNoSound && next_sound == kNoSound; }
    static constexpr s16 kNoSound = -1;
};
static_assert(sizeof(VoiceSlot) == 16);
inline constexpr Ptr<VoiceSlot[kSoundVoices]> voice_slots{0x800468A8};

Ptr<VoiceSlot> sys_snd_start_voice(s16 sound, Ptr<ShortVector> position, s16 volume);  // null: not loaded, or no slot
void sys_snd_voice_set_pos(Ptr<VoiceSlot>, Ptr<ShortVector>);
void sys_snd_voice_stop(Ptr<VoiceSlot>);
void sys_snd_stop_all();
void sys_snd_voice_slots_reset();

// All of them fall silent, and sound as before.
void sys_snd_pause_all();
void sys_snd_resume_all();

// A sound in the chip's memory. Its place in this table is its number.
struct SoundBankEntry {
    Ram<u32> start, size;  // start 0: nothing is loaded
    Ram<u16> pitch;        // 4096: 44100 Hz
    Ram<u16> unused;
    Ram<u32> unused2[2];

    void clear() {
        start = size = 0;
        pitch = 0;
    }
};
static_assert(sizeof(SoundBankEntry) == 20);
constexpr u32 kMostSounds = 100;
inline constexpr Ptr<SoundBankEntry[kMostSounds]> loaded_sounds{0x8004792C};

struct SoundManager {
    alignas(4) Ram<u16> loaded;           // sounds, and so the number of the next
    alignas(4) Ram<u8> line_position[4];  // of each team in line_order
    Ram<u32> plays_centred;               // several players share the speakers
    alignas(4) Ram<u16> last_chatterer;
    alignas(4) Ram<s16> level_effect;     // a level has up to two effects of its own; -1: none
    alignas(4) Ram<u8> line_order[4][5];  // of each team: the kinds of things that units say, shuffled
    alignas(4) Ram<s16> music_length;     // sectors; -1: as the music's own table says
    alignas(4) Ram<u16> second;           // of the match
    alignas(4) Ram<u16> chatter_position;
    alignas(4) Ram<s16> other_level_effect;
    alignas(4) Ram<u16> last_object_sound;  // the second when one started
    alignas(4) Ram<u16> line_number;        // start_number of `line`
    alignas(4) Ram<u32> unused;
    alignas(4) Ram<u16> first_object_sound;
    alignas(4) Ram<u16> starts;  // of voices so far
    Ram<Ptr<VoiceSlot>> line;    // the last thing that a unit said
};
static_assert(offsetof(SoundManager, line_order) == 20 && offsetof(SoundManager, unused) == 0x40);
inline constexpr Ptr<SoundManager> sounds{0x800480FC};

u8 sys_snd_voices_of_side(u16 side);        // the set of sounds that a side of the match speaks with
bool sys_snd_kind_borrows_voice(u16 kind);  // of object: these sound like others
