#include "console/sound/sound.h"

#include "console/interrupts.h"
#include "console/scheduler.h"
#include "console/sound/sound_chip.h"

#include <cstddef>
#include <cstring>

namespace {

enum Offset : u32 {
    kVoiceRegisters = sizeof(SoundRegisters::Voice),
    kVoiceStart = offsetof(SoundRegisters::Voice, start),
    kVoiceLevel = offsetof(SoundRegisters::Voice, level),
    kVoiceRepeat = offsetof(SoundRegisters::Voice, repeat),
    kMainVolume = offsetof(SoundRegisters, main_volume),
    kKeyOn = offsetof(SoundRegisters, key_on),
    kKeyOff = offsetof(SoundRegisters, key_off),
    kEndx = offsetof(SoundRegisters, endx),
    kReverbStart = offsetof(SoundRegisters, reverb_start),
    kTransferAddress = offsetof(SoundRegisters, transfer_address),
    kData = offsetof(SoundRegisters, data),
    kControl = offsetof(SoundRegisters, control),
    kStatus = offsetof(SoundRegisters, status),
    kCurrentVolume = offsetof(SoundRegisters, current_volume),
    kVoiceOutputs = offsetof(SoundRegisters, voice_outputs),
    kVoiceOutputsEnd = kVoiceOutputs + sizeof(SoundRegisters::voice_outputs)
};

u8* register_at(u32 offset) { return reinterpret_cast<u8*>(&spu.registers) + offset; }

void write_voice(SoundVoice& voice, u32 offset, u16 value) {
    if (offset == kVoiceStart) voice.repeat_is_set = false;
    if (offset != kVoiceRepeat) return;
    voice.repeat = (value & 0xFFFE) * 8;
    voice.repeat_is_set = true;
}

// `value` is one half of a register that has a bit for each voice.
void for_voices(u32 offset, u16 value, void (*function)(u32)) {
    const u32 bits = u32(value) << offset % 4 * 8;
    for (u32 v = 0; v < kVoices; ++v)
        if (bits >> v & 1) function(v);
}

u16& next_transfer_word() {
    u16& word = spu_ram(spu.transfer_address);
    spu.transfer_address = (spu.transfer_address + 2) % sizeof spu.ram;
    return word;
}

u16 status() {
    const u16 second_half = spu.capture_position >= 0x200;
    return (spu.registers.control & 0x3F) | spu.irq_fired << 6 | second_half << 11;
}

}  // namespace

void spu_reset() {
    std::memset(&spu, 0, sizeof spu);
    spu.noise_level = 1;
}

void spu_tick(u32 slot) {
    sched_rearm_periodic(slot, kSoundPeriod, spu_tick);
    spu_mix(32);
}

void spu_check_irq(u32 address) {
    if (!(spu.registers.control & kSoundIrqOn) || spu.irq_fired) return;
    if ((address & ~7u) != spu.registers.irq_address * 8u) return;
    spu.irq_fired = true;
    irq_raise(kSoundInterrupt);
}

u16 spu_read_reg(u32 offset) {
    offset &= 0x3FE;
    if (offset < kMainVolume && offset % kVoiceRegisters == kVoiceLevel)
        return u16(spu.voices[offset / kVoiceRegisters].level);
    if (offset >= kVoiceOutputs && offset < kVoiceOutputsEnd)
        return u16(spu.voices[(offset - kVoiceOutputs) / 4].output);
    switch (offset) {
        case kTransferAddress: return u16(spu.transfer_address / 8);
        case kStatus: return status();
        case kCurrentVolume: return spu.registers.main_volume.left;
        case kCurrentVolume + 2: return spu.registers.main_volume.right;
    }
    u16 value;
    std::memcpy(&value, register_at(offset), sizeof value);
    return value;
}

void spu_write_reg(u32 offset, u16 value) {
    offset &= 0x3FE;
    if (offset == kEndx || offset == kEndx + 2) return;
    std::memcpy(register_at(offset), &value, sizeof value);
    if (offset < kMainVolume) return write_voice(spu.voices[offset / kVoiceRegisters], offset % kVoiceRegisters, value);
    switch (offset) {
        case kKeyOn:
        case kKeyOn + 2: return for_voices(offset, value, spu_key_on);
        case kKeyOff:
        case kKeyOff + 2: return for_voices(offset, value, spu_key_off);
        case kReverbStart: spu.reverb_address = value * 8; return;
        case kTransferAddress: spu.transfer_address = value * 8; return;
        case kData:
            spu_check_irq(spu.transfer_address);
            next_transfer_word() = value;
            return;
        case kControl:
            if (!(value & kSoundIrqOn)) spu.irq_fired = false;
            return;
    }
}

void spu_dma_write(const u8* bytes, u32 size) {
    for (u32 i = 0; i + 2 <= size; i += 2) {
        if (i % 16 == 0) spu_check_irq(spu.transfer_address);
        std::memcpy(&next_transfer_word(), bytes + i, 2);
    }
}

void spu_dma_read(u8* bytes, u32 size) {
    for (u32 i = 0; i + 2 <= size; i += 2) std::memcpy(bytes + i, &next_transfer_word(), 2);
}
