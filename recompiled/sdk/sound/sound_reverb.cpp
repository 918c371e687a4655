/*
 * Sets up the chip's reverb from a table of register presets, adjusts the two echoing modes and
 * switches the effect on and off. A mode change copies the preset, patches delay and feedback into
 * the copy, and loads it while the reverb bit is off. The state in `sound` mirrors mode, delay,
 * feedback and depth, so that later calls can work on the current mode. A new mode leaves the
 * depth at 0, so the depth has to be set in a later call.
 */
#include "sdk/sound/sound_reverb.h"

#include "sdk/memory.h"
#include "sdk/sound/sound_library.h"
#include "sdk/sound/sound_memory.h"
#include "sdk/sound/sound_transfer.h"

#include <algorithm>
#include <iterator>

namespace {

using Settings = SpuReverbSettings;

struct SpuReverbPreset {
    Ram<u32> registers;  // a bit for each one that counts, 0 for all
    Ram<u16> value[32];
};
constexpr Ptr<SpuReverbPreset> presets{0x80034628};
constexpr u32 kModes = 10, kEcho = 7, kDelayOnly = 8;

// The range is tested first, since the mode indexes `reverb_starts`.
bool mode_is_possible(u32 mode) { return mode < kModes && !sdk_spu_mem_in_use(sound->reverb_starts[mode]); }
bool mode_echoes() { return sound->reverb.mode == kEcho || sound->reverb.mode == kDelayOnly; }

// --- Echoes --------------------------------------------------------------------------------------

constexpr u32 kMost = 127, kDelayRegisters = 0x0C011C00, kFeedbackRegisters = 0x80;

// Fills registers 10, 11, 12, 16, 26 and 27, exactly the bits of kDelayRegisters, from preset
// values that it leaves alone. A delay of 127 gives 0x2000 and 0x1000, one of 64 gives 4128 and
// 2064.
void set_delay(Ram<u16> (&value)[32], u32 delay) {
    const u32 whole = 0x2000 * delay / kMost, half = 0x1000 * delay / kMost;
    value[10] = u16(whole - value[0]);
    value[11] = u16(half - value[1]);
    for (const auto& [to, from] : {std::pair{16, 17}, {12, 13}, {27, 29}, {26, 28}})
        value[to] = u16(value[from] + half);
    sound->reverb.delay = delay;
}
void set_feedback(Ram<u16> (&value)[32], u32 feedback) {
    value[7] = u16(0x8100 * feedback / kMost);
    sound->reverb.feedback = feedback;
}

// --- Depth ---------------------------------------------------------------------------------------

void set_left(s16 depth) { sound->chip[kReverbDepth] = u16(sound->reverb.depth_left = depth); }
void set_right(s16 depth) { sound->chip[kReverbDepth + 1] = u16(sound->reverb.depth_right = depth); }

void sdk_spu_write_reverb_regs(Ptr<SpuReverbPreset> preset) {
    for (u32 i = 0; i < std::size(preset->value); ++i)
        if (is_chosen(preset->registers, 1u << i)) sound->chip[kReverbRegisters + i] = preset->value[i];
}

}  // namespace

s32 sdk_spu_set_reverb_attr(CpuState& cpu, Ptr<Settings> settings) {
    cpu_enter(cpu);
    const auto chosen = [&](u32 choice) { return is_chosen(settings->chosen, choice); };
    const bool new_mode = chosen(Settings::kMode);
    if (new_mode) {
        const u32 mode = settings->mode & ~kClearsMemory;
        if (!mode_is_possible(mode)) return -1;
        sound->reverb.mode = mode;
        sound->reverb_start = sound->reverb_starts[mode];
        sound->reverb.delay = mode_echoes() ? kMost : 0;
        sound->reverb.feedback = mode == kEcho ? kMost : 0;
    }
    // Asked after the mode has changed, so that the new mode decides whether delay and feedback
    // count.
    const bool new_delay = mode_echoes() && chosen(Settings::kDelay);
    const bool new_feedback = mode_echoes() && chosen(Settings::kFeedback);

    const StackLocal<SpuReverbPreset> local(cpu);
    const Ptr<SpuReverbPreset> preset = local;
    // A copy, because the echo settings are patched into it and the table has to keep its values
    // for later calls.
    sdk_memcpy({preset.address}, {(presets + sound->reverb.mode).address}, sizeof *preset);
    // Without a new mode just the patched registers are written, so a change of feedback leaves an
    // earlier delay in the chip.
    if (!new_mode) preset->registers = (new_delay ? kDelayRegisters : 0) | (new_feedback ? kFeedbackRegisters : 0);
    if (new_delay) set_delay(preset->value, settings->delay);
    if (new_feedback) set_feedback(preset->value, settings->feedback);

    const bool was_on = sound->chip[kSoundControl] & kReverbOn;
    if (new_mode) {
        // The reverb stays off while its registers, memory and start change; it comes back below
        // if it was on before.
        sound->chip[kSoundControl] &= u16(~kReverbOn);
        set_left(0);
        set_right(0);
    } else {
        sdk_spu_set_reverb_depth(settings);
    }
    // With nothing new the mask is 0, which would stand for all 32 registers and put the plain
    // preset back.
    if (new_mode || new_delay || new_feedback) sdk_spu_write_reverb_regs(preset);
    if (new_mode) {
        if (settings->mode & kClearsMemory) sdk_spu_clear_reverb_area(cpu, sound->reverb.mode);
        sdk_spu_write_reg(kReverbStart, sound->reverb_start, false);
        if (was_on) sound->chip[kSoundControl] |= kReverbOn;
    }
    return 0;
}

s32 sdk_spu_clear_reverb_area(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    constexpr u32 kZeros = 0x800348D8, kZeroBytes = 1024;
    constexpr u32 kStartWithoutReverb = 0xFFF0;
    if (!mode_is_possible(mode)) return -1;

    // With a callback set, the end of a transfer would call it instead of delivering the event
    // awaited below.
    const u32 callback = sound->transfer_callback;
    sound->transfer_callback = 0;
    const u32 start = mode ? u32(sound->reverb_starts[mode]) : kStartWithoutReverb;
    const u32 end = kSoundMemoryUnits * kSoundUnit;
    for (u32 at = start * kSoundUnit; at < end; at += kZeroBytes) {
        send_by_dma(cpu, at, kZeros, std::min(kZeroBytes, end - at));
        // Leaves the loop, not the function, so that the callback is put back.
        if (!transfer_event_came(cpu)) break;
    }
    sound->transfer_callback = callback;
    return 0;
}

s32 sdk_spu_set_reverb_depth(Ptr<Settings> settings) {
    if (is_chosen(settings->chosen, Settings::kLeft)) set_left(settings->left);
    if (is_chosen(settings->chosen, Settings::kRight)) set_right(settings->right);
    return 0;
}

bool sdk_spu_set_reverb(u32 on) {
    if (on > 1) return sound->reverb_is_on;
    // Memory in use keeps the reverb off unless it was reserved before. The depth survives that
    // refusal, but not a call with 0.
    sound->reverb_is_on = on && (sound->reverb_is_reserved || !sdk_spu_mem_in_use(sound->reverb_start));
    if (sound->reverb_is_on) {
        sound->chip[kSoundControl] |= kReverbOn;
    } else {
        sound->chip[kSoundControl] &= u16(~kReverbOn);
    }
    if (!on) {
        set_left(0);
        set_right(0);
    }
    return sound->reverb_is_on;
}

bool sdk_spu_reserve_reverb_area(bool keep) {
    sound->reverb_is_reserved = keep && !sdk_spu_mem_in_use(sound->reverb_start);
    return sound->reverb_is_reserved;
}

static const TranslatedFunctions functions(kMain, {
    {0x800241C0, translated<sdk_spu_set_reverb_attr>},
    {0x80024F70, translated<sdk_spu_reserve_reverb_area>},
    {0x80024FC0, translated<sdk_spu_clear_reverb_area>},
    {0x800251E0, translated<sdk_spu_set_reverb_depth>},
    {0x80025290, translated<sdk_spu_set_reverb>},
    {0x8002B870, translated<sdk_spu_write_reverb_regs>},
});
