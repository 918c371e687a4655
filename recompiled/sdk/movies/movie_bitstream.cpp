/*
 * Unpacks a frame's variable-length codes into 16-bit run-length codes behind a command word. A
 * call begins a frame or, given none, goes on from the state saved in the game's memory.
 * begin_block writes a block's quantiser and mean, and finish_block its levels up to the end code.
 * Past the limit the call saves and returns between these two; otherwise it fills the rest of the
 * output with end codes.
 */
#include "sdk/movies/movie_bitstream.h"

#include <algorithm>

namespace {

constexpr u16 kEndOfBlock = 0xFE00, kEscape = 0x7C1F;  // the stream's next 16 bits are the code

// The stream's words are read from their highest bit down.
struct BitReader {
    Ptr<Ram<u16>> next;
    u32 bits;   // the next one on top
    // Below 16 means that at least 17 bits are valid, enough for the 16 that word() takes.
    u32 taken;  // of the word that was put in last, below 16

    u32 top(u32 count) const { return bits >> (32 - count); }

    void skip(u32 count) {
        count &= 15;  // no code is longer
        bits <<= count;
        taken += count;
        if (taken < 16) return;
        taken -= 16;
        refill();
    }
    u16 word() {
        const u16 word = u16(bits >> 16);
        bits <<= 16;
        refill();
        return word;
    }

private:
    void refill() {
        // The shifts left zeros below the valid bits, so an OR is enough. Taking 10 and then 8
        // bits leaves taken at 2, with 14 valid bits above the new half-word.
        bits |= u32(*next) << taken;
        next = next + 1;
    }
};

// Where a call has stopped.
struct DecoderState {
    Ram<u32> limit;  // of half-words that a call writes
    Ram<Ptr<Ram<u16>>> in, out;
    Ram<u32> bits, taken, quantiser, phase, mean[3];
    Ram<u32> end;
};
static_assert(sizeof(DecoderState) == 44);
constexpr Ptr<DecoderState> saved{0x800322A8};
constexpr u32 kNoLimit = 0xFFFFFF;

struct Decoder {
    Ptr<VlcCodeTable> table;
    BitReader in;
    Ptr<Ram<u16>> out;
    u32 end;  // a frame that has lost its end code stops here
    u32 quantiser;
    u32 phase;  // the block's place in its macroblock, from 1; 0: the means are plain
    u32 mean[3];

    bool is_full() const { return out.address >= end; }

    void put(u32 code) {
        if (is_full()) return;
        *out = u16(code);
        out = out + 1;
    }

    s32 difference(const VlcCodeTable::Mean& code) {
        in.skip(code.length);
        const u32 size = code.difference_bits & 15;
        if (size == 0) return 0;
        const s32 value = s32(in.top(size)), half = 1 << (size - 1);
        in.skip(size);
        // With size 3, 4 to 7 stay as they are and 0 to 3 become -7 to -4.
        return value < half ? value - (2 * half - 1) : value;
    }

    bool begin_plain_block() {
        constexpr u32 kEndOfFrame = 0x1FF;
        const u32 value = in.top(10);
        if (value == kEndOfFrame) return false;
        in.skip(10);
        put(quantiser | value);
        return true;
    }

    // Two blocks of colour, each with a mean of its own, then four of brightness.
    bool begin_block() {
        constexpr u32 kEndOfFrame = 0x3FF;
        if (is_full()) return false;
        if (phase == 0) return begin_plain_block();
        if (in.top(10) == kEndOfFrame) return false;
        const auto& codes = phase <= 2 ? table->chroma : table->luma;
        // Phases 1 and 2 have a mean each; 3 to 6 share the third.
        u32& last = mean[std::min(phase, 3u) - 1];
        last += u32(difference(codes[in.top(8)]));
        // The sum is kept in steps of 4: 5 is written as 20, and -1 wraps to 0x3FC.
        put(quantiser | (last << 2 & 0x3FC));
        phase = phase % 6 + 1;
        return true;
    }

    // Up to three codes, the first one lowest.
    u64 next_codes() {
        const auto& levels = table->levels[in.top(13)];
        u64 entry = levels.first | u64(levels.more) << 32;
        if (levels.first == 0) {
            // Two skips, because one can't go past 15 bits. The length in a long entry counts from
            // behind these 8.
            in.skip(8);
            entry = table->long_levels[in.top(9)];
        }
        in.skip(entry & 0xFF);
        return entry >> 16;
    }

    void finish_block() {
        while (!is_full()) {
            u64 codes = next_codes();
            do {
                const u16 code = u16(codes);
                put(code == kEscape ? in.word() : code);
                if (code == kEndOfBlock) return;
                // The raw word has moved the stream on, so the next lookup starts behind it and
                // the rest of this entry is dropped.
                if (code == kEscape) break;
            } while (codes >>= 16);
        }
    }

    void save() const {
        saved->in = in.next;
        saved->out = out;
        saved->bits = in.bits;
        saved->taken = in.taken;
        saved->quantiser = quantiser;
        saved->phase = phase;
        for (u32 i = 0; i < 3; ++i) saved->mean[i] = mean[i];
    }
};

Decoder begin(Ptr<MovieFrame> frame, Ptr<Ram<u32>> out, Ptr<VlcCodeTable> table) {
    const u32 command = frame->command;
    *out = command;
    saved->end = out.address + 4 + 4 * (command & 0xFFFF);
    return {.table = table,
            .in = {{frame.address + u32(sizeof(MovieFrame))}, u32(frame->stream[0]) << 16 | frame->stream[1], 0},
            .out = {out.address + 4},
            .end = saved->end,
            .quantiser = u32(frame->quantiser) << 10,
            .phase = frame->version < 3 ? 0u : 1u,
            .mean = {}};
}

// The remainders keep taken below 16 and the phase within 0 to 6, whatever the memory holds.
Decoder resume(Ptr<VlcCodeTable> table) {
    return {.table = table,
            .in = {saved->in, saved->bits, saved->taken % 16},
            .out = saved->out,
            .end = saved->end,
            .quantiser = saved->quantiser,
            .phase = saved->phase % 7,
            .mean = {saved->mean[0], saved->mean[1], saved->mean[2]}};
}

}  // namespace

BitstreamAnswer sdk_mdec_decode_bitstream(CpuState& cpu, Ptr<MovieFrame> frame, Ptr<Ram<u32>> out,
                                          Ptr<VlcCodeTable> table) {
    cpu_enter(cpu);
    Decoder decoder = frame ? begin(frame, out, table) : resume(table);
    const u32 limit = (frame ? out.address : decoder.out.address) + 2 * saved->limit;
    // The last call stopped after a block's head, so the rest of that block comes first.
    if (!frame) decoder.finish_block();
    while (decoder.begin_block()) {
        // Tested once a block, so a call may write somewhat past the limit.
        if (decoder.out.address > limit) {
            decoder.save();
            return kLimitReached;
        }
        const u32 start = decoder.out.address;
        decoder.finish_block();
        cpu_block((decoder.out.address - start) / 2);
        cpu_turn(cpu);
    }
    while (!decoder.is_full()) decoder.put(kEndOfBlock);
    return kFrameDecoded;
}

u32 sdk_mdec_set_decode_limit(s32 words) {
    const u32 old = saved->limit;
    // 1024 words are kept as 2048 half-words. The old value comes back in half-words, so passing
    // it in again would double it.
    saved->limit = words > 1 ? 2 * u32(words) : kNoLimit;
    return old;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001F9E4, translated<sdk_mdec_set_decode_limit>},
    {0x8001FA14, translated<sdk_mdec_decode_bitstream>},
});
