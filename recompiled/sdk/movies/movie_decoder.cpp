/*
 * Runs the console's movie decoder over two DMA channels, one for codes going in and one for
 * pixels coming out. Both starts first wait for their channel's earlier work, then set address and
 * size, and write the channel's control last, which sets it going. A wait that gets no answer
 * prints a message and stops the whole decoder, and the start then goes on. The registers are
 * reached through pointers that lie in the game's memory.
 */
#include "sdk/movies/movie_decoder.h"

#include "console/io.h"
#include "sdk/callbacks.h"
#include "sdk/device_wait.h"
#include "sdk/dma_callbacks.h"
#include "sdk/print.h"

namespace {

struct MovieDma {
    Ram<IoPtr<u32>> address, size, control;
};
struct MovieHardware {
    MovieDma in, out;
    Ram<u32> unused[6];
    Ram<IoPtr<u32>> command, control, dma_enable;
};
static_assert(sizeof(MovieHardware) == 60);
constexpr Ptr<MovieHardware> mdec{0x80032258};

// Each table is a command word and 32 words, 132 bytes, which is why scale lies 0x84 behind
// quantisation.
constexpr u32 kTableWords = 32;  // behind their commands
constexpr Ptr<Ram<u32>> quantisation{0x80032148}, scale{0x800321CC};

constexpr u32 kFromRam = 0x201, kToRam = 0x200;
constexpr u32 kBusy = 1 << 29;
constexpr u32 kBlock = 32;  // words: what is left over stays behind
// 100 words give 3 blocks, 0x30020, and so 96 words are moved.
constexpr u32 in_blocks(u32 words) { return words / kBlock << 16 | kBlock; }

constexpr Text kModeText{0x80019318}, kTimeOutText{0x80019354}, kInText{0x80019334}, kOutText{0x80019344};

bool takes_codes() { return *mdec->control & kBusy; }
bool gives_pixels() { return *mdec->out.control & kDmaRunning; }

// Both channels are turned off before the last write lets the decoder ask for transfers again.
void stop() {
    *mdec->control = 0x80000000;
    *mdec->in.control = 0;
    *mdec->out.control = 0;
    *mdec->control = 0x60000000;  // and may ask for transfers
}

void sdk_mdec_timeout(CpuState& cpu, Text name) {
    cpu_enter(cpu);
    sdk_printf(cpu, kTimeOutText, name);
    stop();
}

// Gives 0 when the work has ended and -1 after a timeout, which halts both directions whichever
// was waited for.
s32 wait_while(CpuState& cpu, bool (*works)(), Text name) {
    if (device_answers(cpu, [=] { return !works(); })) return 0;
    sdk_mdec_timeout(cpu, name);
    return -1;
}
s32 sdk_mdec_in_wait(CpuState& cpu) { return wait_while(cpu, takes_codes, kInText); }
s32 sdk_mdec_out_wait(CpuState& cpu) { return wait_while(cpu, gives_pixels, kOutText); }

void enable_dma() { *mdec->dma_enable |= dma_channel_on(kDmaMdecIn) | dma_channel_on(kDmaMdecOut); }

// The first word goes to the command register, and the channel brings what follows it.
void sdk_mdec_in_start(CpuState& cpu, Ptr<Ram<u32>> codes, u32 words) {
    cpu_enter(cpu);
    sdk_mdec_in_wait(cpu);
    enable_dma();
    *mdec->in.address = codes.address + 4;
    *mdec->in.size = in_blocks(words);
    *mdec->command = *codes;
    *mdec->in.control = kDmaRunning | kFromRam;
}

void sdk_mdec_out_start(CpuState& cpu, u32 to, u32 words) {
    cpu_enter(cpu);
    sdk_mdec_out_wait(cpu);
    enable_dma();
    *mdec->out.control = 0;
    *mdec->out.address = to;
    *mdec->out.size = in_blocks(words);
    *mdec->out.control = kDmaRunning | kToRam;
}

void sdk_mdec_reset_hw(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    // A mode above 1 is only reported, and the hardware is left alone.
    if (mode > 1) return sdk_printf(cpu, kModeText, mode);
    stop();
    if (mode == 1) return;
    // The second start waits for the decoder to finish with the first table.
    sdk_mdec_in_start(cpu, quantisation, kTableWords);
    sdk_mdec_in_start(cpu, scale, kTableWords);
}

u32 sdk_mdec_status() { return *mdec->control; }

}  // namespace

void sdk_mdec_reset(CpuState& cpu, u32 mode) {
    cpu_enter(cpu);
    if (mode == 0) sdk_reset_callbacks(cpu);
    sdk_mdec_reset_hw(cpu, mode);
}

void sdk_mdec_in(CpuState& cpu, Ptr<Ram<u32>> codes, u32 depth) {
    cpu_enter(cpu);
    constexpr u32 k15Bit = 1 << 27, kTopBit = 1 << 25;
    // Both bits are cleared first, so the same codes can be sent again with another depth.
    const u32 command = *codes & ~(k15Bit | kTopBit);
    *codes = command | (depth & kMovie24Bit ? 0 : k15Bit) | (depth & kMovieOpaque ? kTopBit : 0);
    sdk_mdec_in_start(cpu, codes, *codes & 0xFFFF);
}

void sdk_mdec_out(CpuState& cpu, u32 to, u32 words) { sdk_mdec_out_start(cpu, to, words); }

// Asking gives 1 while busy and 0 when idle, at once; waiting gives 0 or -1.
s32 sdk_mdec_in_sync(CpuState& cpu, bool ask) { return ask ? takes_codes() : sdk_mdec_in_wait(cpu); }
s32 sdk_mdec_out_sync(CpuState& cpu, bool ask) { return ask ? gives_pixels() : sdk_mdec_out_wait(cpu); }

void sdk_mdec_in_callback(CpuState& cpu, u32 callback) { sdk_set_dma_callback(cpu, kDmaMdecIn, callback); }
void sdk_mdec_out_callback(CpuState& cpu, u32 callback) { sdk_set_dma_callback(cpu, kDmaMdecOut, callback); }

static const TranslatedFunctions functions(kMain, {
    {0x8001F224, translated<sdk_mdec_reset>},
    {0x8001F37C, translated<sdk_mdec_in>},
    {0x8001F3F8, translated<sdk_mdec_out>},
    {0x8001F418, translated<sdk_mdec_in_sync>},
    {0x8001F454, translated<sdk_mdec_out_sync>},
    {0x8001F49C, translated<sdk_mdec_in_callback>},
    {0x8001F4C0, translated<sdk_mdec_out_callback>},
    {0x8001F4E4, translated<sdk_mdec_reset_hw>},
    {0x8001F5D4, translated<sdk_mdec_in_start>},
    {0x8001F664, translated<sdk_mdec_out_start>},
    {0x8001F6F0, translated<sdk_mdec_in_wait>},
    {0x8001F784, translated<sdk_mdec_out_wait>},
    {0x8001F818, translated<sdk_mdec_status>},
    {0x8001F830, translated<sdk_mdec_timeout>},
});
