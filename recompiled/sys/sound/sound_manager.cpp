#include "sys/sound/sound_manager.h"

#include "battle/match/match.h"
#include "sdk/memory.h"
#include "sdk/sound/sound_memory.h"
#include "sdk/sound/sound_reverb.h"
#include "sdk/sound/sound_voices.h"
#include "sys/sound/sound_banks.h"
#include "sys/sound/sound_music.h"
#include "sys/sound/sound_update.h"

#include <algorithm>

namespace {

constexpr Ptr<Ram<u32>> is_started{0x80045430};
constexpr Ptr<SpuMemBlock> memory_blocks{0x80046550};
constexpr Ptr<Ram<s16>[kSoundVoices]> paused_volumes = {0x80046878};  // 0: the slot is not paused
constexpr Text kMusicFile{0x800396C8};

constexpr u32 kReverbMode = 3, kReverbMemoryToClear = 6;
constexpr s16 kReverbDepth = 0x2400;

// The game sounds without reverb, but the memory for it stays reserved.
void sys_snd_reverb_off(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_spu_set_reverb(0);
    sdk_spu_set_reverb_voices(kClearVoices, kEveryVoice);
    sdk_spu_clear_reverb_area(cpu, kReverbMemoryToClear);
}

void set_reverb(CpuState& cpu) {
    const StackLocal<SpuReverbSettings> settings(cpu);
    settings->chosen = SpuReverbSettings::kMode | SpuReverbSettings::kLeft | SpuReverbSettings::kRight;
    settings->mode = kReverbMode | kClearsMemory;
    settings->left = settings->right = kReverbDepth;
    sdk_spu_set_reverb_attr(cpu, settings);
    sdk_spu_set_reverb_depth(settings);
    sdk_spu_reserve_reverb_area(true);
    sys_snd_reverb_off(cpu);
}

}  // namespace

void sys_snd_init(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_spu_init(cpu);
    sdk_spu_mem_init(kMostSounds, memory_blocks);
    set_reverb(cpu);
    forget_sounds();

    sounds->starts = 0;
    sounds->plays_centred = 0;
    sounds->loaded = 0;
    sounds->music_length = kLengthOfChannel;
    sounds->second = u16(match_clock->frames / kFramesPerSecond);

    sys_xa_open(cpu, kMusicFile, 1);
    sys_xa_mix_full(cpu);
    sys_snd_voice_slots_reset();
    *is_started = 1;
}

void sys_snd_shutdown() {
    if (!*is_started) return;
    sdk_spu_flush(0);
    sys_snd_bank_free_all();
}

Ptr<VoiceSlot> sys_snd_start_voice(s16 sound, Ptr<ShortVector> position, s16 volume) {
    if (u32(sound) >= kMostSounds || !(*loaded_sounds)[sound].start) return {};
    const auto slot = std::ranges::find_if(*voice_slots, &VoiceSlot::is_free);
    if (slot == std::end(*voice_slots)) return {};

    const u32 number = u32(slot - std::begin(*voice_slots));
    (*paused_volumes)[number] = 0;
    const Ptr<VoiceSlot> found = Ptr<VoiceSlot>{voice_slots.address} + number;
    found->pitch = s16((*loaded_sounds)[sound].pitch);
    constexpr u32 kPosition = offsetof(VoiceSlot, position);
    sdk_memcpy({found.address + kPosition}, {position.address}, sizeof(ShortVector));  // it may lie at an odd address
    found->volume = volume;
    found->next_sound = sound;
    found->start_number = sounds->starts;
    ++sounds->starts;
    return found;
}

void sys_snd_voice_set_pos(Ptr<VoiceSlot> slot, Ptr<ShortVector> position) {
    slot->position.x = position->x;
    slot->position.y = position->y;
    slot->position.z = position->z;
}

void sys_snd_voice_stop(Ptr<VoiceSlot> slot) {
    slot->pitch = slot->next_sound = VoiceSlot::kNoSound;
    sdk_spu_set_key(kKeyOff, 1 << slot->voice % kSoundVoices);
}

void sys_snd_stop_all() {
    constexpr IoPtr<u32> keys_off{0x1F801D8C};
    *keys_off = kEveryVoice;  // also while the library defers such writes
    sdk_spu_set_key(kKeyOff, kEveryVoice);
    sys_snd_voice_slots_reset();
}

void sys_snd_voice_slots_reset() {
    u16 voice = 0;
    for (VoiceSlot& slot : *voice_slots) {
        slot.voice = voice++;
        slot.pitch = slot.next_sound = VoiceSlot::kNoSound;
    }
    for (Ram<s16>& volume : *paused_volumes) volume = 0;
}

// May come again during a pause: then only sounds that began since fall silent. A whole update would be wrong here: a
// sound that has begun at this very moment looks like one that has ended, and would go on unheeded.
void sys_snd_pause_all() {
    for (u32 i = 0; i < kSoundVoices; ++i) {
        Ram<s16>& volume = (*voice_slots)[i].volume;
        if (volume) (*paused_volumes)[i] = volume;
        volume = 0;
    }
    sounds_follow_camera();
}

void sys_snd_resume_all() {
    for (u32 i = 0; i < kSoundVoices; ++i) {
        Ram<s16>& volume = (*paused_volumes)[i];
        if (volume) (*voice_slots)[i].volume = volume;
        volume = 0;
    }
    sounds_follow_camera();
}

u8 sys_snd_voices_of_side(u16 side) {
    constexpr Ptr<Ram<u8>> speech_sets{0x80045444};
    return speech_sets[side];
}

bool sys_snd_kind_borrows_voice(u16 kind) { return kind >= 36 && kind <= 43; }

static const TranslatedFunctions functions(kSys, {
    {0x8003CBEC, translated<sys_snd_init>},
    {0x8003D438, translated<sys_snd_shutdown>},
    {0x8003D4B0, translated<sys_snd_voice_slots_reset>},
    {0x8003D5A4, translated<sys_snd_start_voice>},
    {0x8003D6C8, translated<sys_snd_reverb_off>},
    {0x8003D700, translated<sys_snd_stop_all>},
    {0x8003D740, translated<sys_snd_voice_set_pos>},
    {0x8003D760, translated<sys_snd_voice_stop>},
    {0x8003DE9C, translated<sys_snd_voices_of_side>},
    {0x8003DEB8, translated<sys_snd_kind_borrows_voice>},
    {0x8003E608, translated<sys_snd_pause_all>},
    {0x8003E660, translated<sys_snd_resume_all>},
});
