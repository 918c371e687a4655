#include "console/sound/sound_chip.h"

// The work area is a ring at the end of sound RAM that turns by one word a step. Offsets are from where it stands.
static u16& work_area(s32 offset) {
    const s32 start = spu.registers.reverb_start * 8, size = s32(sizeof spu.ram) - start;
    s32 at = s32(spu.reverb_address) - start + offset;
    if (at < 0 || at >= size) at = (at % size + size) % size;
    return spu_ram(u32(start + at));
}
static s32 load(s32 offset) { return s16(work_area(offset)); }
static void store(s32 offset, s32 sample) {
    if (spu.registers.control & kReverbWrites) work_area(offset) = u16(spu_clamp(sample));
}

// A wall that gives back the sound, duller: a low-pass filter on the way to `to`.
static void reflect(u16 to, s32 input, u16 from) {
    const SoundRegisters::Reverb& reverb = spu.registers.reverb;
    const s32 before = load(to * 8 - 2);
    store(to * 8, spu_scale(input + spu_scale(load(from * 8), reverb.vWALL) - before, reverb.vIIR) + before);
}

static s32 all_pass(s32 input, u16 to, u32 filter) {
    const SoundRegisters::Reverb& reverb = spu.registers.reverb;
    const s32 delayed = load((to - reverb.dAPF[filter]) * 8);
    const s32 fed = input - spu_scale(delayed, reverb.vAPF[filter]);
    store(to * 8, fed);
    return spu_scale(fed, reverb.vAPF[filter]) + delayed;
}

void spu_reverb(s32 left, s32 right) {
    const SoundRegisters::Reverb& reverb = spu.registers.reverb;
    const s32 input[] = {spu_scale(left, reverb.vIN[0]), spu_scale(right, reverb.vIN[1])};
    const s16 volume[] = {s16(spu.registers.reverb_volume.left), s16(spu.registers.reverb_volume.right)};
    for (u32 side : {0, 1}) reflect(reverb.mSAME[side], input[side], reverb.dSAME[side]);
    for (u32 side : {0, 1}) reflect(reverb.mDIFF[side], input[side], reverb.dDIFF[1 - side]);
    for (u32 side : {0, 1}) {
        s32 echo = 0;
        const u16 combs[] = {reverb.mCOMB1[side], reverb.mCOMB2[side], reverb.mCOMB3[side], reverb.mCOMB4[side]};
        for (u32 i = 0; i < 4; ++i) echo += spu_scale(load(combs[i] * 8), reverb.vCOMB[i]);
        echo = all_pass(echo, reverb.mAPF1[side], 0);
        echo = all_pass(echo, reverb.mAPF2[side], 1);
        spu.reverb_output[side] = spu_scale(spu_clamp(echo), volume[side]);
    }
    spu.reverb_address = std::max((spu.reverb_address + 2) & 0x7FFFE, spu.registers.reverb_start * 8u);
}
