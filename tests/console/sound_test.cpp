/*
 * Drives the sound chip as a game does, by register writes and transfers into sound RAM, and
 * checks what comes out. Time passes when a test mixes frames: voice() sets up a voice, key_on()
 * starts it, and play() mixes and returns the samples from headless_sound. Results are read from
 * registers, from those samples or straight from spu. The fixture begins each test with reset
 * settings and chip, a loud looping block at kTone and the main volume up.
 */
#include "console/sound/sound.h"

#include "console/interrupts.h"
#include "console/sound/sound_chip.h"
#include "host/headless/headless.h"
#include "host/settings.h"

#include <gtest/gtest.h>
#include <array>
#include <numeric>
#include <random>

namespace {

constexpr u32 kKeyOn = 0x188, kKeyOff = 0x18C, kPitchModulation = 0x190, kNoise = 0x194, kReverbOn = 0x198,
              kEndx = 0x19C, kReverbStart = 0x1A2, kIrqAddress = 0x1A4, kTransferAddress = 0x1A6, kData = 0x1A8,
              kControl = 0x1AA, kStatus = 0x1AE;
// Bit 15 switches the chip on and bit 14 lets it be heard. 0x40 enables the interrupt in kControl
// and reports it in kStatus.
constexpr u16 kOn = 0xC000, kIrqFlag = 0x40;
constexpr u32 kTone = 0x1000;  // a block that repeats itself, all samples 0x7000

using Block = std::array<u8, 16>;
// The header's low four bits are the shift, the next ones the filter. Flag 1 marks an end, 2 makes
// that end go on at the repeat address, 4 makes this block the repeat address. The other 14 bytes
// hold 28 samples, the low nibble first.
Block block(u8 header, u8 flags, u8 nibbles) {
    Block b;
    b.fill(nibbles);
    b[0] = header;
    b[1] = flags;
    return b;
}

struct Sound : testing::Test {
    Sound() {
        settings = {};
        spu_reset();
        put(kTone, block(0, 7, 0x77));
        spu_write_reg(kControl, kOn);
        spu_write_reg(0x180, 0x3FFF);
        spu_write_reg(0x182, 0x3FFF);
    }
    ~Sound() override { settings = {}; }

    void put(u32 address, const Block& bytes) {
        // The register counts in units of 8 bytes, so the address must be a multiple of 8: 0x1000
        // is written as 0x200.
        spu_write_reg(kTransferAddress, u16(address / 8));
        spu_dma_write(bytes.data(), bytes.size());
    }
    // At full volume, loud from its third frame on.
    void voice(u32 v, u32 address, u16 pitch = 0x1000, u16 adsr1 = 0x000F, u16 adsr2 = 0) {
        const u16 registers[] = {0x3FFF, 0x3FFF, pitch, u16(address / 8), adsr1, adsr2};
        for (u32 i = 0; i < 6; ++i) spu_write_reg(v * 16 + i * 2, registers[i]);
    }
    // Sixteen voices share a register: voice 17 is bit 1 of 0x18A.
    void key_on(u32 v) { spu_write_reg(kKeyOn + v / 16 * 2, u16(1 << v % 16)); }
    u16 level(u32 v) { return spu_read_reg(v * 16 + 0xC); }
    s16 output(u32 v) { return s16(spu_read_reg(0x200 + v * 4)); }
    std::vector<s16> play(u32 frames) {
        // Without this the result would also hold the frames of earlier calls. A frame is two
        // samples, left first.
        headless_sound.clear();
        spu_mix(frames);
        return headless_sound;
    }
};

TEST_F(Sound, BlocksDecodeByShiftAndFilter) {
    const struct {
        u8 header;
        std::array<s16, 3> samples;  // of the nibbles 1, 0, 0
    } cases[] = {
        {0x04, {256, 0, 0}},     {0x14, {256, 240, 225}}, {0x24, {256, 460, 619}},
        {0x34, {256, 392, 380}}, {0x44, {256, 488, 690}}, {0x74, {256, 488, 690}},  // no fifth filter
        {0x0C, {1, 0, 0}},       {0x0D, {8, 0, 0}},       {0x0F, {8, 0, 0}},
    };
    // A nibble of 1 counts as 4096 before the shift: 4096 >> 4 = 256. Filter 1 adds 60/64 of the
    // sample before: 240, then 225. Shifts above 12 act as 9, hence the 8.
    for (const auto& c : cases) {
        Block b = block(c.header, 0, 0);
        b[2] = 0x01;
        put(0x2000, b);
        voice(0, 0x2000);
        // Keying on already decodes the first block, so no frame has to be mixed.
        key_on(0);
        for (u32 i = 0; i < 3; ++i)
            EXPECT_EQ(spu.voices[0].samples[3 + i], c.samples[i]) << std::hex << int(c.header) << " " << i;
    }
}

TEST_F(Sound, ALoopEndRepeatsOrSilences) {
    put(0x2000, block(0, 3, 0x11));  // goes on at its repeat address
    put(0x2010, block(0, 1, 0x22));  // ends the note
    voice(0, 0x2000);
    // This comes after voice(), because setting the start address drops the repeat address.
    spu_write_reg(0xE, kTone / 8);
    key_on(0);
    // The 28 samples of the first block are 0x1000 each. After them the tone, at 0x7000, must be
    // heard.
    play(40);
    EXPECT_EQ(spu_read_reg(kEndx), 1);
    EXPECT_GT(output(0), 0x3000) << "the repeat address that the game set";

    voice(0, 0x2000);  // a new start address takes the old repeat address away
    key_on(0);
    EXPECT_EQ(spu_read_reg(kEndx), 0);
    play(100);
    EXPECT_LT(output(0), 0x1001);

    voice(1, 0x2010);
    key_on(1);
    // This plays 27 of the 28 samples. The two frames that follow go one beyond the end.
    play(27);
    EXPECT_NE(output(1), 0);
    play(2);
    EXPECT_EQ(spu_read_reg(kEndx), 3);
    EXPECT_EQ(level(1), 0);
    EXPECT_EQ(spu.voices[1].phase, SoundVoice::off);
}

TEST_F(Sound, EnvelopesKeepTheirPace) {
    const struct {
        const char* what;
        u16 adsr1, adsr2;
        u32 frames;
        u16 level;
    } cases[] = {
        {"attack, 7 a frame", 0x2C00, 0, 100, 700},
        {"attack, every fourth frame", 0x3400, 0, 9, 21},
        {"the fastest attack is there in three frames", 0x000F, 0, 3, 0x7FFF},
        {"decay takes half", 0x000F, 0, 4, 0x3FFF},
        {"sustain, falling by 8", 0x000F, 0x4B00, 6, 0x3FFF - 16},
        {"exponential attack, slower above three quarters", 0xB400, 0, 20000, 0x6001 + 459 * 7},
    };
    // Keying on starts the envelope from 0 each time. In the sustain case three frames reach the
    // top, the fourth halves the level and two more take 8 each: 0x3FFF - 16.
    for (const auto& c : cases) {
        voice(5, kTone, 0x1000, c.adsr1, c.adsr2);
        key_on(5);
        play(c.frames);
        EXPECT_EQ(level(5), c.level) << c.what;
    }
    voice(5, kTone, 0x1000, 0x000F, 0x0A);  // released by 16 a frame
    key_on(5);
    play(3);
    spu_write_reg(kKeyOff, 1 << 5);
    play(1);
    EXPECT_EQ(level(5), 0x7FFF - 16);
    // At 16 a frame, a full level of 32767 is used up after 2048 frames, and 1 + 0x800 are played.
    play(0x800);
    EXPECT_EQ(spu.voices[5].phase, SoundVoice::off);
}

TEST_F(Sound, TheInterruptFiresOnceUntilItIsAcknowledged) {
    spu_write_reg(kIrqAddress, kTone / 8);
    voice(0, kTone);
    const auto fires = [&] {
        // Keying on makes the voice read the block at kTone, which is the address being watched.
        key_on(0);
        return (spu_read_reg(kStatus) & kIrqFlag) != 0;
    };
    EXPECT_FALSE(fires());
    spu_write_reg(kControl, kOn | kIrqFlag);
    EXPECT_TRUE(fires());
    // Taking the enable bit away is also the acknowledgement: the flag in the status goes out.
    spu_write_reg(kControl, kOn);
    EXPECT_FALSE(fires());
    spu_write_reg(kControl, kOn | kIrqFlag);
    // These 16 bytes end right before the watched address, and the next ones begin on it.
    put(kTone - 16, {});
    EXPECT_EQ(spu_read_reg(kStatus) & kIrqFlag, 0);
    put(kTone, {});
    EXPECT_NE(spu_read_reg(kStatus) & kIrqFlag, 0);
}

TEST_F(Sound, NoiseIsHigherForAHigherShift) {
    for (const auto& [shift, changes] : {std::pair{0, 1}, {4, 21}, {8, 345}, {15, 44100}}) {
        spu_reset();
        spu_write_reg(kControl, u16(kOn | shift << 10));
        int seen = 0;
        for (int i = 0; i < 44100; ++i) {
            const u16 before = spu.noise_level;
            // One frame at a time, since a longer mix would hide the changes inside it. Four
            // shifts more mean about 16 times the changes: 21, then 345.
            spu_mix(1);
            seen += spu.noise_level != before;
        }
        EXPECT_NEAR(seen, changes, 1 + changes / 50) << shift;
    }
}

TEST_F(Sound, AVoiceCanBendTheNext) {
    voice(0, kTone);
    voice(1, kTone);
    key_on(0);
    play(8);
    // Bit 1 lets voice 0 bend voice 1. The output, moved up by 0x8000, scales the pitch: silence
    // gives 0x8000 * 0x1000 >> 15 = 0x1000, no change.
    spu_write_reg(kPitchModulation, 2);
    key_on(1);
    const u32 before = spu.voices[1].position;
    play(1);
    EXPECT_EQ(spu.voices[1].position - before, u32((output(0) + 0x8000) * 0x1000 >> 15));
    spu_write_reg(0x14, 0xFFFF);  // a pitch that would be negative
    play(100);
    EXPECT_LT(spu.voices[1].position, kBlockSamples << 12);
}

TEST_F(Sound, MutedItPlaysOnInSilence) {
    voice(0, kTone);
    key_on(0);
    EXPECT_GT(play(32).back(), 0x3000);
    // The chip is on but bit 14 is missing. The output register shows that the voice itself plays
    // on.
    spu_write_reg(kControl, 0x8000);
    EXPECT_EQ(play(32), std::vector<s16>(64));
    EXPECT_GT(output(0), 0x3000);
}

// One reflection that is heard at once, and the same sound a ring's turn later.
TEST_F(Sound, ReverbAnswersFromItsWorkArea) {
    // In units of 8 bytes, 0xFFFF - 0x1F = 0xFFE0 is address 0x7FF00, which leaves 256 bytes, or
    // 128 samples, up to the end of sound RAM.
    spu_write_reg(kReverbStart, 0x7FFFF / 8 - 0x1F);  // a ring of 128 steps
    spu_write_reg(0x184, 0x7FFF);
    spu_write_reg(0x1C4, 0x7FFF);  // vIIR
    spu_write_reg(0x1C6, 0x7FFF);  // vCOMB1
    spu_write_reg(0x1FC, 0x7FFF);  // vLIN
    spu_write_reg(0x1D4, 2);       // mLSAME
    spu_write_reg(0x1D8, 1);       // mLCOMB1, 4 steps behind it
    voice(0, kTone);
    spu_write_reg(0, 0);  // heard through the reverb alone
    spu_write_reg(2, 0);
    const auto hears = [&](u32 frames) {
        const std::vector<s16> sound = play(frames);
        return std::any_of(sound.begin(), sound.end(), [](s16 sample) { return std::abs(sample) > 100; });
    };
    spu_write_reg(kReverbOn, 1);
    spu_write_reg(0, 0x3FFF);
    key_on(0);
    const std::vector<s16> without = play(32);
    spu_write_reg(kControl, kOn | 0x80);
    // Index 2 is the left sample of frame 1 and index 62 that of frame 31. The tone is constant,
    // so a rise between them is the echo.
    const std::vector<s16> with = play(32);
    EXPECT_EQ(without[62], with[2]) << "the echo is late";
    EXPECT_GT(with[62], with[2]);
    spu_write_reg(kKeyOff, 1);
    spu_write_reg(0xA, 0);
    // Two frames at the fastest release silence the voice, so what is heard after them comes from
    // the work area.
    play(2);
    EXPECT_TRUE(hears(4));
}

TEST_F(Sound, TransfersWrapAtTheEndOfSoundRam) {
    Block bytes, back;
    std::iota(bytes.begin(), bytes.end(), u8(1));
    // Eight bytes fit before the end at 0x80000, the other eight go to address 0. The address
    // register counts on from 0xFFFF to 0 and 1.
    put(0x7FFF8, bytes);
    EXPECT_EQ(spu_read_reg(kTransferAddress), 1);
    spu_write_reg(kTransferAddress, 0xFFFF);
    spu_dma_read(back.data(), back.size());
    EXPECT_EQ(back, bytes);
    EXPECT_EQ(spu.ram[0], 0x0A09);
    spu_write_reg(kTransferAddress, 0);
    spu_write_reg(kData, 0xABCD);
    EXPECT_EQ(spu.ram[0], 0xABCD);
}

TEST_F(Sound, AVolumeAboveFullNeverWraps) {
    EXPECT_EQ(spu_soft_clip(1000, 200), 2000);
    EXPECT_EQ(spu_soft_clip(-0x6000, 100), -0x6000);
    s32 last = 0;
    // The curve must not fall as the input grows, or loud sound would fold back, and it must be
    // the same for both signs.
    for (s32 sample = 0; sample < 1'000'000; sample += 97) {
        const s32 out = spu_soft_clip(sample, 200);
        EXPECT_GE(out, last);
        EXPECT_LE(out, 32767);
        EXPECT_EQ(spu_soft_clip(-sample, 200), -out);
        last = out;
    }
}

// The game may do anything to the registers: no sum overflows, nothing is read outside sound RAM (the sanitizers
// watch). And what it can read back does not depend on what the player likes to hear.
TEST_F(Sound, AnyRegistersAreSafeAndTheListenersTasteStaysOutside) {
    const auto run = [](bool smooth, int volume) {
        settings.smooth_sound = smooth;
        settings.volume = volume;
        spu_reset();
        // The same seed gives both runs the same RAM, registers and values, so a difference can
        // only come from the two settings.
        std::minstd_rand random(7);
        for (u16& word : spu.ram) word = u16(random() >> 8);
        for (int round = 0; round < 300; ++round) {
            for (int i = 0; i < 60; ++i) spu_write_reg(u32(random() >> 8), u16(random() >> 8));
            spu_mix(32);
        }
        return std::vector<u16>(std::begin(spu.ram), std::end(spu.ram));
    };
    EXPECT_EQ(run(false, 100), run(true, 200));
}

}  // namespace
