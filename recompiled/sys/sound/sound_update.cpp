#include "sys/sound/sound_update.h"

#include "battle/match/match.h"
#include "graphics/gte.h"
#include "sdk/maths.h"
#include "sdk/sound/sound_mixer.h"
#include "sdk/sound/sound_voices.h"
#include "sys/options.h"
#include "sys/sound/sound_manager.h"
#include "sys/sound/sound_music.h"

#include <algorithm>

namespace {

constexpr Ptr<Ram<u16>> main_volume{0x8004543E};

// --- Where a sound is, as the camera sees it -----------------------------------------------------

constexpr Ptr<Ram<u32>[8]> camera = {0x1F800384};  // rotation and position as the geometry coprocessor takes them

void use_camera() {
    for (u32 i = 0; i < std::size(*camera); ++i) gte_write_control(i, (*camera)[i]);
}

Vector seen_from_camera(const ShortVector& position) {
    constexpr u32 kRotateAndMove = 0x00480012, kResult = 25;
    gte_write_data(0, u16(position.x) | u32(position.y) << 16);
    gte_write_data(1, u32(position.z));
    gte_execute(kRotateAndMove);
    return {s32(gte_read_data(kResult)), s32(gte_read_data(kResult + 1)), s32(gte_read_data(kResult + 2))};
}

// --- How loud it is on each side -----------------------------------------------------------------

struct Sides {
    s32 left, right;  // 4096ths
};

s32 sine(s32 angle) { return sine_table[u32(angle) & 0xFFF].sine; }

// It fades with the square of the distance, but not close by.
s32 loudness_at(const Vector& v) {
    const auto square = [](s64 n) { return u64(n * n); };
    const u64 distance = std::min<u64>(square(v.x) + square(v.y) + square(v.z), 0x7FFFFFFF);
    return 0x2FFF000 / std::max(s32(distance / 0x4000) + 0x800, 0x1000);
}

// The far side hears less of a sound, and nothing of one that is right beside the camera.
Sides sides_of(const Vector& v) {
    const s32 loudness = loudness_at(v), to_the_right = sine(sdk_atan2(v.x, v.z));
    const s32 far_side = s16(loudness * (0x1000 - std::abs(to_the_right)) >> 12);
    return to_the_right < 0 ? Sides{loudness, far_side} : Sides{far_side, loudness};
}

Sides sides_of(const VoiceSlot& slot) {
    constexpr Sides kCentred{0x5FFF, 0x5FFF};
    const Sides sides = sounds->plays_centred ? kCentred : sides_of(seen_from_camera(slot.position));
    return {s16(slot.volume * sides.left >> 12), s16(slot.volume * sides.right >> 12)};
}

// --- The voices ----------------------------------------------------------------------------------

void start(CpuState& cpu, VoiceSlot& slot) {
    const StackLocal<SpuVoiceSettings> settings(cpu);
    settings->voices = 1 << slot.voice;
    settings->chosen = SpuVoiceSettings::kPitch | SpuVoiceSettings::kStart;
    settings->pitch = u16(slot.pitch);
    settings->start = (*loaded_sounds)[slot.next_sound].start;
    sdk_spu_set_voice_attr_key_on(settings);
    slot.next_sound = VoiceSlot::kNoSound;
}

bool has_ended(const VoiceSlot& slot) {
    return slot.next_sound == VoiceSlot::kNoSound && !sound->chip[slot.voice * kVoiceRegisters + kVoiceLevel];
}

void set_volumes(CpuState& cpu) {
    const StackLocal<SpuCommonSettings> settings(cpu);
    settings->chosen = SpuCommonSettings::kLeft | SpuCommonSettings::kRight | SpuCommonSettings::kLeftSweep |
                       SpuCommonSettings::kRightSweep | u32(SpuCommonSettings::kCd) * SpuCommonSettings::kWholeInput;
    settings->left = settings->right = s16(*main_volume);
    settings->cd.left = settings->cd.right = s16(game_options->music_volume * 8);
    settings->cd.mixed = 1;
    sdk_spu_set_common_attr(settings);
}

}  // namespace

void sys_snd_volumes_update(CpuState& cpu) {
    cpu_enter(cpu);
    set_volumes(cpu);
    for (VoiceSlot& slot : *voice_slots)
        if (has_ended(slot)) slot.pitch = VoiceSlot::kNoSound;
}

void sounds_follow_camera() {
    use_camera();
    for (const VoiceSlot& slot : *voice_slots) {
        if (slot.pitch == VoiceSlot::kNoSound) continue;
        const Sides volume = sides_of(slot);
        sdk_spu_set_voice_volume(slot.voice, u16(volume.left), u16(volume.right));
    }
}

void sys_snd_update(CpuState& cpu) {
    cpu_enter(cpu);
    sounds->second = u16(match_clock->frames / kFramesPerSecond);
    sys_snd_volumes_update(cpu);
    sounds_follow_camera();
    for (VoiceSlot& slot : *voice_slots)
        if (slot.next_sound != VoiceSlot::kNoSound) start(cpu, slot);
    sys_xa_monitor(cpu);
}

static const TranslatedFunctions functions(kSys, {
    {0x8003D170, translated<sys_snd_update>},
    {0x8003D4E4, translated<sys_snd_volumes_update>},
});
