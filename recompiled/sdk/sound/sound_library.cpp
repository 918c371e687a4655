/*
 * Brings the sound chip and the library's shared record into a known, silent state. sdk_spu_start
 * resets the callbacks, sets up the registers, opens the transfer event, clears the reverb and
 * then empties the bookkeeping. With keep_voices the voices and their recorded notes are left
 * alone. Afterwards there is no table of memory blocks, so sdk_spu_mem_init has to follow before
 * anything can be allocated.
 */
#include "sdk/sound/sound_library.h"

#include "sdk/callbacks.h"
#include "sdk/device_wait.h"
#include "sdk/print.h"
#include "sdk/sound/sound_transfer.h"
#include "sdk/sound/sound_voices.h"

namespace {

constexpr Text kReportFormat{0x80019C38}, kResetText{0x80019C48};
constexpr u32 kSilenceAt = 0x1000;
constexpr u32 kSoundDmaOn = 0xB0000;

void set_both(u32 number, u16 value) {
    sound->chip[number] = value;
    sound->chip[number + 1] = value;
}
void set_voices(u32 number, u32 voices) {
    // Voices 0 to 15 go into the first register and 16 to 23 into the second, where voice 17 is
    // bit 1.
    sound->chip[number] = u16(voices);
    sound->chip[number + 1] = u16(voices >> 16);
}

void let_settle(CpuState& cpu) {
    for (int i = 0; i < 4; ++i) sdk_spu_delay(cpu);
}

void silence_voices(CpuState& cpu) {
    // The address counts in units of eight bytes, so 0x1000 becomes 0x200. The silent samples must
    // be there before the voices are pointed at them.
    sound->transfer_address = kSilenceAt / kSoundUnit;
    for (const u32 number : {kModulatedVoices, kNoiseVoices, kCdVolume, kExternalVolume}) set_both(number, 0);
    sdk_spu_write_io(cpu, FIELD(sound, silence).address, sizeof sound->silence);

    for (u32 voice = 0; voice < kSoundVoices; ++voice) {
        const u32 row = voice * kVoiceRegisters;
        set_both(row + kVoiceVolume, 0);
        sound->chip[row + kVoicePitch] = kFastestPitch;
        sound->chip[row + kVoiceStart] = kSilenceAt / kSoundUnit;
        sound->chip[row + kVoiceEnvelope] = 0;
        sound->chip[row + kVoiceRelease] = 0;
    }
    // Each voice is started on the silent samples at volume 0 and then released, so that none goes
    // on playing what it had before. The pauses give the chip time to take in one step before the
    // next.
    set_voices(kKeysOn, kEveryVoice);
    let_settle(cpu);
    set_voices(kKeysOff, kEveryVoice);
    let_settle(cpu);
}

void sdk_spu_init_registers(CpuState& cpu, bool keep_voices) {
    cpu_enter(cpu);
    *sound->dma_channels |= kSoundDmaOn;
    sound->transfers_by_port = 0;
    sound->transfer_address = 0;
    set_both(kMainVolume, 0);
    sound->chip[kSoundControl] = 0;
    sdk_spu_delay(cpu);
    set_both(kMainVolume, 0);
    // A chip that does not answer is only reported, and the setup goes on.
    if (!device_answers(cpu, [] { return (sound->chip[kSoundStatus] & 0x7FF) == 0; }))
        report_silent_chip(cpu, kResetText);

    // These describe one unit in several ways: 8 bytes, a shift by 3 and a mask of 7.
    sound->rounds_addresses = 2;
    sound->unit_bits = 3;
    sound->unit = kSoundUnit;
    sound->unit_mask = kSoundUnit - 1;

    sound->chip[kTransferControl] = 4;
    set_both(kReverbDepth, 0);
    set_both(kKeysOff, 0xFFFF);
    set_both(kReverbVoices, 0);
    for (u32 i = 0; i < kWaitingRegisters; ++i) waiting_registers[i] = 0;
    if (!keep_voices) silence_voices(cpu);

    sound->transfer_is_over = 1;
    // Switched on only now, with volumes, keys and voices already set.
    sound->chip[kSoundControl] = kSoundOn;
    sound->transfer_callback = 0;
}

void clear_reverb() {
    sound->reverb_is_on = 0;
    sound->reverb_is_reserved = 0;
    sound->reverb.mode = 0;
    sound->reverb.depth_left = sound->reverb.depth_right = 0;
    sound->reverb.delay = sound->reverb.feedback = 0;
    sound->reverb_start = sound->reverb_starts[0];
    // The start is already in units, so it is not divided again.
    sdk_spu_write_reg(kReverbStart, sound->reverb_start, false);
}

void sdk_spu_start(CpuState& cpu, bool keep_voices) {
    cpu_enter(cpu);
    constexpr u16 kNoNote = 0xC000;
    sdk_reset_callbacks(cpu);
    sdk_spu_init_registers(cpu, keep_voices);
    if (!keep_voices)
        for (Ram<u16>& note : sound->sample_note) note = kNoNote;
    sdk_spu_open_transfer_event(cpu);
    clear_reverb();

    sound->most_blocks = sound->last_block = 0;
    // Without a table sdk_spu_mem_alloc refuses and sdk_spu_mem_free does nothing.
    sound->blocks = {};
    sound->transfer_mode = sound->transfers_by_port = 0;
    sound->keyed_on = sound->deferred_keyed_on = 0;
    sound->pending = sound->is_deferred = 0;
}

}  // namespace

void sdk_spu_init(CpuState& cpu) { sdk_spu_start(cpu, false); }

void sdk_spu_write_reg(u32 number, u32 value, bool in_bytes) {
    // 0x1010 bytes, for example, become 0x202 units; a remainder is lost.
    sound->chip[number] = u16(in_bytes ? value / kSoundUnit : value);
}

void sdk_spu_delay(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kTurns = 60, kInstructions = 13;
    // Nothing loops here: the 60 * 13 = 780 instructions are only charged to the console's time.
    cpu_spend(cpu, kTurns * kInstructions);
}

void report_silent_chip(CpuState& cpu, Text waited_for) { sdk_printf(cpu, kReportFormat, waited_for); }

static const TranslatedFunctions functions(kMain, {
    {0x80025380, translated<sdk_spu_init>},
    {0x8002A600, translated<sdk_spu_init_registers>},
    {0x8002AF0C, translated<sdk_spu_write_reg>},
    {0x8002B0D8, translated<sdk_spu_delay>},
    {0x8002B600, translated<sdk_spu_start>},
});
