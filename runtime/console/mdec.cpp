/*
 * Emulates a picture decoder that is fed with 32-bit words. A word that arrives while nothing is
 * outstanding is a command and fixes how many parameter words follow; the last of them runs it.
 * Two kinds of command load the quantisation and scale tables, and decoding uses whatever these
 * hold at that moment. It turns 16-bit codes into 8x8 blocks, transforms them, and appends packed
 * pixels to an output queue that registers or DMA drain. All of this state is in one struct, and a
 * stop empties the queues but keeps the tables.
 */
#include "console/mdec.h"

#include "console/dma.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <vector>

namespace {

// From a coefficient's place in the stream to its place in the block, row by row: the third one,
// index 2, goes to 8, the start of the second row.
constexpr std::array<u8, 64> kZigzag = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,
                                        12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                                        35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51,
                                        58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};

constexpr u16 kEndOfBlock = 0xFE00;

// In the order of the command's two depth bits. The upper one is also the colour bit, so the last
// two depths are the coloured ones.
enum Depth { k4Bit, k8Bit, k24Bit, k15Bit };

struct Command {
    u32 word = 0;

    enum Kind { decode = 1, quantisation = 2, scale = 3 };
    Kind kind() const { return Kind(word >> 29); }
    Depth depth() const { return Depth(word >> 27 & 3); }
    bool colour() const { return word >> 28 & 1; }
    bool is_signed() const { return word >> 26 & 1; }
    bool sets_bit15() const { return word >> 25 & 1; }

    // Counted in words: 16 hold one table of 64 bytes, 32 hold two of them or the 64 half-words of
    // the scale table. Other kinds take none and do nothing.
    u32 parameters() const {
        switch (kind()) {
            case decode: return word & 0xFFFF;
            case quantisation: return word & 1 ? 32 : 16;
            case scale: return 32;
        }
        return 0;
    }
};

using Table = std::array<u8, 64>;
using Block = std::array<s16, 64>;

struct {
    Command command;
    u32 remaining;  // parameter words still to come
    u32 control;
    std::vector<u32> input, output;
    std::size_t read;  // of the output
    Table luma, chroma;
    std::array<s16, 64> scale;
} mdec;

// --- One block ---------------------------------------------------------------------------------

s16 signed_10(u32 code) { return s16(s16(code << 6) >> 6); }

// Transforms the columns first and then the rows, both with the same matrix. Coefficients are at
// most 0x400 in size, so the first sums stay within 2^28 and fit 32 bits; the second ones can
// reach 2^46 and need 64.
void inverse_transform(Block& block) {
    const auto& scale = mdec.scale;
    s32 columns[64];
    for (int k = 0; k < 8; ++k)
        for (int c = 0; c < 8; ++c) {
            s32 sum = 0;
            for (int m = 0; m < 8; ++m) sum += scale[m * 8 + k] * block[m * 8 + c];
            columns[k * 8 + c] = sum;
        }
    for (int i = 0; i < 8; ++i)
        for (int j = 0; j < 8; ++j) {
            s64 sum = 0;
            for (int m = 0; m < 8; ++m) sum += s64(columns[i * 8 + m]) * scale[m * 8 + j];
            // Drops the lower 32 bits and rounds by the highest of them.
            const u32 rounded = u32(sum >> 32) + (u32(sum) >> 31);
            // The sign is taken from bit 8 before clamping, so a large result can flip: 300
            // becomes -212 and ends as -128.
            block[i * 8 + j] = s16(std::clamp(s32(rounded << 23) >> 23, -128, 127));  // the hardware keeps 9 bits
        }
}

// Takes the block's codes off the stream. False: there were none.
bool decode_block(std::span<const u16>& codes, const Table& table, Block& block) {
    // The codes name only some of the coefficients; the skipped ones must read as zero.
    block.fill(0);
    while (!codes.empty() && codes.front() == kEndOfBlock) codes = codes.subspan(1);
    if (codes.empty()) return false;

    // The first code holds the quantiser in its upper six bits. In the later ones these bits say
    // how many coefficients to skip.
    const u32 quantiser = codes.front() >> 10;
    u32 at = 0;
    for (;;) {
        const s32 level = signed_10(codes.front());
        codes = codes.subspan(1);
        // Quantiser 0 bypasses both table and zigzag. The first coefficient ignores the quantiser.
        // For the others, level 10 with table entry 16 and quantiser 2 gives (320 + 4) / 8 = 40;
        // level -10 gives -39, as the division truncates toward zero.
        const s32 value = quantiser == 0 ? level * 2
                          : at == 0      ? level * table[0]
                                         : (level * table[at] * s32(quantiser) + 4) / 8;
        block[quantiser == 0 ? at : kZigzag[at]] = s16(std::clamp(value, -0x400, 0x3FF));
        if (at == 63 || codes.empty()) break;  // a full block needs no end code
        // A skip count of 2 leads from coefficient 0 to 3.
        at += (codes.front() >> 10) + 1;
        // The end code 0xFE00 skips 63 and so passes the end from any position. Any other code
        // that runs past it ends the block too, and is used up.
        if (at > 63) {
            codes = codes.subspan(1);
            break;
        }
    }
    inverse_transform(block);
    return true;
}

// --- Pixels --------------------------------------------------------------------------------------

void put_grey(const Block& block, const Command& command) {
    const u32 flip = command.is_signed() ? 0 : 0x80;
    const u32 bits = command.depth() == k4Bit ? 4 : 8, pixels = 32 / bits;
    for (u32 at = 0; at < 64; at += pixels) {
        u32 word = 0;
        // Flipping the top bit turns -128..127 into 0..255. At 4 bits the upper half of that is
        // kept, so 0 becomes 0x80 and then 8. The first pixel takes the lowest bits.
        for (u32 i = 0; i < pixels; ++i) word |= ((u32(block[at + i]) ^ flip) & 0xFF) >> (8 - bits) << i * bits;
        mdec.output.push_back(word);
    }
}

// The stream brings the blocks in this order, which the decoder must follow.
struct Macroblock {
    Block cr, cb, luma[4];
};

std::array<u8, 3> pixel(const Macroblock& block, int x, int y, u8 flip) {
    // Four luma blocks tile the 16x16 pixels, while one colour sample covers 2x2 of them. Pixel x
    // = 9, y = 3 reads entry 25 of luma block 1 and entry 12 of cr and cb.
    const s32 luma = block.luma[y / 8 * 2 + x / 8][y % 8 * 8 + x % 8];
    const s32 cr = block.cr[y / 2 * 8 + x / 2], cb = block.cb[y / 2 * 8 + x / 2];
    const auto byte = [&](f64 colour) { return u8(u8(std::clamp(luma + s32(colour), -128, 127)) ^ flip); };
    return {byte(1.402 * cr), byte(-0.3437 * cb - 0.7143 * cr), byte(1.772 * cb)};
}

void put_colour(const Macroblock& block, const Command& command) {
    const u8 flip = command.is_signed() ? 0 : 0x80;
    const std::size_t first = mdec.output.size();
    if (command.depth() == k24Bit) {
        // 256 pixels of 3 bytes make 192 words.
        mdec.output.resize(first + 192);
        u8* out = reinterpret_cast<u8*>(&mdec.output[first]);
        for (int i = 0; i < 256; ++i, out += 3) std::memcpy(out, pixel(block, i % 16, i / 16, flip).data(), 3);
    } else {
        mdec.output.resize(first + 128);
        const u32 bit15 = command.sets_bit15() ? 0x8000 : 0;
        for (int i = 0; i < 256; ++i) {
            const auto [r, g, b] = pixel(block, i % 16, i / 16, flip);
            // Red takes the lowest five bits, and even pixels the lower half of the word. The new
            // words start as zero, so the two halves can be combined with OR.
            mdec.output[first + i / 2] |= (r >> 3 | g >> 3 << 5 | b >> 3 << 10 | bit15) << i % 2 * 16;
        }
    }
}

// --- Commands ----------------------------------------------------------------------------------------

void drop_read_output() {
    if (mdec.read < mdec.output.size()) return;
    mdec.output.clear();
    mdec.read = 0;
}

void decode(std::span<const u16> codes) {
    drop_read_output();
    const Command command = mdec.command;
    if (!command.colour()) {
        Block block;
        while (decode_block(codes, mdec.luma, block)) put_grey(block, command);
        return;
    }
    Macroblock block;
    // Decodes the six blocks in stream order and stops at the first one missing, so an incomplete
    // macroblock yields no pixels.
    const auto next = [&] {
        if (!decode_block(codes, mdec.chroma, block.cr) || !decode_block(codes, mdec.chroma, block.cb)) return false;
        return std::ranges::all_of(block.luma, [&](Block& luma) { return decode_block(codes, mdec.luma, luma); });
    };
    while (next()) put_colour(block, command);
}

void run_command() {
    const u8* bytes = reinterpret_cast<const u8*>(mdec.input.data());
    switch (mdec.command.kind()) {
        case Command::decode: {
            // Each word carries two codes.
            std::vector<u16> codes(mdec.input.size() * 2);
            if (!codes.empty()) std::memcpy(codes.data(), bytes, codes.size() * 2);
            decode(codes);
            break;
        }
        case Command::quantisation:
            std::memcpy(mdec.luma.data(), bytes, 64);
            if (mdec.input.size() == 32) std::memcpy(mdec.chroma.data(), bytes + 64, 64);
            break;
        case Command::scale: std::memcpy(mdec.scale.data(), bytes, 128); break;
    }
    mdec.input.clear();
    dma_retry_mdec_out();
}

// While parameters are outstanding, a word is data whatever its bits say. A decode command with no
// parameters runs at once, as no later word would start it.
void take_word(u32 word) {
    if (mdec.remaining > 0) {
        mdec.input.push_back(word);
        if (--mdec.remaining == 0) run_command();
        return;
    }
    mdec.command = {word};
    mdec.remaining = mdec.command.parameters();
    if (mdec.remaining == 0 && mdec.command.kind() == Command::decode) run_command();
}

// An empty queue reads as 0.
u32 next_output() { return mdec.read < mdec.output.size() ? mdec.output[mdec.read++] : 0; }

void stop() {
    mdec.command = {};
    mdec.remaining = 0;
    mdec.input.clear();
    mdec.output.clear();
    mdec.read = 0;
}

// Bit 31 says that the output is empty, bit 29 that parameters are outstanding. Bits 28 and 27 are
// the requests for input and output, each enabled by the control word. The low half is the
// outstanding count minus one, so it reads 0xFFFF when there is none.
u32 status() {
    const bool waiting = mdec_out_ready();
    return u32(!waiting) << 31 | u32(mdec.remaining > 0) << 29 | (mdec.control >> 30 & 1) << 28 |
           u32(waiting && mdec.control >> 29 & 1) << 27 | (mdec.command.word >> 25 & 15) << 23 |
           ((mdec.remaining - 1) & 0xFFFF);
}

}  // namespace

void mdec_reset() {
    stop();
    mdec.control = 0;
    mdec.luma = mdec.chroma = {};
    mdec.scale = {};
}

u32 mdec_read_reg(u32 port) { return port == 4 ? status() : next_output(); }

void mdec_write_reg(u32 port, u32 value) {
    if (port != 4) return take_word(value);
    // Bit 31 stops the running command, but the word is still stored, and its request bits take
    // effect.
    if (value >> 31) stop();
    mdec.control = value;
}

void mdec_write_data(const u32* words, u32 count) {
    for (u32 i = 0; i < count; ++i) take_word(words[i]);
}

bool mdec_out_ready() { return mdec.read < mdec.output.size(); }

void mdec_read_data(u32* words, u32 count) {
    for (u32 i = 0; i < count; ++i) words[i] = next_output();
    // A finished transfer frees the queue here; words read through the register stay until the
    // next decoding or transfer.
    drop_read_output();
}
