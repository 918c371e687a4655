// Makes what the movie decoder takes: pictures as run-length coded blocks, and the tables that go with them.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

struct MdecEncoder {
    static constexpr u16 kEndOfBlock = 0xFE00;

    static std::vector<u32> scale_command() {
        std::vector<u32> words = {3u << 29};
        for (int i = 0; i < 64; i += 2) words.push_back(u16(scale(i)) | u32(u16(scale(i + 1))) << 16);
        return words;
    }
    static std::vector<u32> quantisation_command() {
        std::vector<u32> words = {2u << 29 | 1};
        for (int i = 0; i < 128; i += 4)
            words.push_back(table(i % 64) | table(i % 64 + 1) << 8 | table(i % 64 + 2) << 16 |
                            u32(table(i % 64 + 3)) << 24);
        return words;
    }

    using Pixels = std::vector<std::array<u8, 3>>;  // 16 columns: squares of 16 x 16, one below the other
    using Block = std::array<f64, 64>;              // waves, in the order of their codes

    static std::vector<u16> encode(const Pixels& pixels) { return quantise(transform(pixels), 1); }

    // Six for each square: two of colour, four of brightness.
    static std::vector<Block> transform(const Pixels& pixels) {
        std::vector<Block> result;
        for (std::size_t at = 0; at + 256 <= pixels.size(); at += 256) {
            std::array<Block, 6> blocks{};
            for (std::size_t y = 0; y < 16; ++y)
                for (std::size_t x = 0; x < 16; ++x) {
                    const auto [r, g, b] = pixels[at + y * 16 + x];
                    const f64 luma = 0.299 * r + 0.587 * g + 0.114 * b;
                    blocks[2 + y / 8 * 2 + x / 8][y % 8 * 8 + x % 8] = luma - 128;
                    blocks[0][y / 2 * 8 + x / 2] += (r - luma) * 0.713 / 4;
                    blocks[1][y / 2 * 8 + x / 2] += (b - luma) * 0.564 / 4;
                }
            for (const Block& block : blocks) result.push_back(waves(block));
        }
        return result;
    }

    // A larger quantiser, up to 63, makes fewer codes. So does `rounding` below a half: weak waves are left out.
    static std::vector<u16> quantise(const std::vector<Block>& blocks, u32 quantiser, f64 rounding = 0.5) {
        std::vector<u16> codes;
        for (const Block& block : blocks) {
            const s32 mean = std::clamp(s32(std::lround(block[0] / table(0))), -512, 510);  // 511 would end a frame
            codes.push_back(u16(quantiser << 10 | (mean & 0x3FF)));
            for (int k = 1, run = 0; k < 64; ++k, ++run) {
                const f64 size = std::abs(block[std::size_t(k)]) * 8 / (table(k) * quantiser);
                const s32 level = std::min(s32(size + rounding), 511);
                if (level == 0) continue;
                codes.push_back(u16(run << 10 | ((block[std::size_t(k)] < 0 ? -level : level) & 0x3FF)));
                run = -1;
            }
            codes.push_back(kEndOfBlock);
        }
        while (codes.size() % 64) codes.push_back(kEndOfBlock);
        return codes;
    }

    // The words of one decode command, in 15-bit colour.
    static std::vector<u32> decode_command(const std::vector<u16>& codes) {
        std::vector<u32> words = {1u << 29 | 3u << 27 | u32(codes.size() / 2)};
        for (std::size_t i = 0; i < codes.size(); i += 2) words.push_back(codes[i] | u32(codes[i + 1]) << 16);
        return words;
    }

private:
    static constexpr std::array<u8, 64> kZigzag = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,
                                                   12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                                                   35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51,
                                                   58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};
    static constexpr u8 table(int i) { return u8(i == 0 ? 2 : 8 + i / 4); }  // coarser for finer detail

    // Of wave i / 8 at pixel i % 8. Whole numbers, so that every machine makes the same codes.
    static s16 scale(int i) {
        const int wave = i / 8, x = i % 8;
        return s16(std::lround(32768 * (wave == 0 ? std::numbers::sqrt2 / 2 : 1) *
                               std::cos((2 * x + 1) * wave * std::numbers::pi / 16)));
    }

    static Block waves(const Block& pixels) {
        static const auto basis = [] {  // by pixel, then by wave
            Block values;
            for (int i = 0; i < 64; ++i) values[std::size_t(i % 8 * 8 + i / 8)] = scale(i) / 65536.0;
            return values;
        }();
        // Eight sums side by side are what compilers are good at.
        const auto add = [](f64* sums, const f64* values, f64 factor) {
            for (int i = 0; i < 8; ++i) sums[i] += values[i] * factor;
        };
        Block rows{}, both{}, result;
        for (std::size_t y = 0; y < 8; ++y)
            for (std::size_t x = 0; x < 8; ++x) add(&rows[y * 8], &basis[x * 8], pixels[y * 8 + x]);
        for (std::size_t v = 0; v < 8; ++v)
            for (std::size_t y = 0; y < 8; ++y) add(&both[v * 8], &rows[y * 8], basis[y * 8 + v]);
        for (std::size_t k = 0; k < 64; ++k) result[k] = both[kZigzag[k]];
        return result;
    }
};
