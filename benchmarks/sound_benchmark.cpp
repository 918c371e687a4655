// One second of sound: 24 voices, each at its own pitch, with reverb.
#include "console/sound/sound.h"
#include "console/sound/sound_chip.h"
#include "host/headless/headless.h"

#include <benchmark/benchmark.h>
#include <random>

static void a_second_of_sound(benchmark::State& state) {
    spu_reset();
    std::minstd_rand random(1);
    // Noise from a fixed seed, so that each run decodes the same samples.
    for (u32 address = 0x1000; address < 0x40000; address += 2) spu_ram(address) = u16(random() >> 8);
    // A block's first halfword has shift and filter in the low byte and flags in the high one.
    // 0x4F leaves only filters 0 and 4.
    const auto block_flags = [](u32 address, u16 flags) {
        spu_ram(address) = u16((spu_ram(address) & 0x4F) | flags << 8);
    };
    for (u32 v = 0; v < kVoices; ++v) {
        const u32 start = 0x1000 + v * 0x2000;
        for (u32 address = start; address < start + 0x2000; address += 16) block_flags(address, 0);
        // Flags 3 end the sample and repeat it, so the voice goes on sounding.
        block_flags(start + 0x1FF0, 3);
        // Volumes, pitch, start in units of 8 bytes, and envelope. Pitch 0x1000 is 44,100 Hz;
        // voice 0 plays at half of that.
        const u16 registers[] = {0x1000, 0x1000, u16(0x800 + v * 0x60), u16(start / 8), 0x000F, 0x1FC0};
        for (u32 i = 0; i < 6; ++i) spu_write_reg(v * 16 + i * 2, registers[i]);
    }
    spu_write_reg(0x180, 0x3FFF);
    spu_write_reg(0x182, 0x3FFF);
    spu_write_reg(0x198, 0xFFFF);  // all voices into the reverb
    spu_write_reg(0x19A, 0xFF);
    spu_write_reg(0x1A2, 0x8000);
    for (u32 offset = 0x1C0; offset < 0x200; offset += 2) spu_write_reg(offset, u16(random() >> 8) & 0x3FFF);
    spu_write_reg(0x1AA, 0xC080);
    // Voices start last, when their registers, samples and reverb are set.
    spu_write_reg(0x188, 0xFFFF);
    spu_write_reg(0x18A, 0xFF);
    for (auto _ : state) {
        headless_sound.clear();
        // 1,379 calls, which make 44,128 frames.
        for (u32 frames = 0; frames < 44100; frames += 32) spu_mix(32);
    }
}
BENCHMARK(a_second_of_sound)->Unit(benchmark::kMillisecond);
