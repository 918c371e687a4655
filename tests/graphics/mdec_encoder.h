// Makes what the movie decoder takes: pictures as run-length coded blocks, and the tables that go with them.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

struct MdecEncoder {
    static constexpr std::array<u8, 64> kZigzag = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,
                                                   12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                                                   35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51,
                                                   58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};
    static constexpr u32 kQuantiser = 1;
    static constexpr u8 table(int i) { return u8(i == 0 ? 2 : 8 + i / 4); }  // coarser for finer detail

    static f64 basis(int u, int x) {
        return (u == 0 ? std::numbers::sqrt2 / 2 : 1) * std::cos((2 * x + 1) * u * std::numbers::pi / 16) / 2;
    }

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

    // `rgb` is 16 columns wide: the picture's macroblocks one below the other.
    static std::vector<u16> encode(const std::vector<std::array<u8, 3>>& rgb) {
        std::vector<u16> codes;
        for (std::size_t at = 0; at + 256 <= rgb.size(); at += 256) {
            std::array<std::array<f64, 64>, 6> blocks{};  // Cr, Cb, then the four luma blocks
            for (int y = 0; y < 16; ++y)
                for (int x = 0; x < 16; ++x) {
                    const auto [r, g, b] = rgb[at + y * 16 + x];
                    const f64 luma = 0.299 * r + 0.587 * g + 0.114 * b;
                    blocks[2 + y / 8 * 2 + x / 8][y % 8 * 8 + x % 8] = luma - 128;
                    blocks[0][y / 2 * 8 + x / 2] += (r - luma) * 0.713 / 4;
                    blocks[1][y / 2 * 8 + x / 2] += (b - luma) * 0.564 / 4;
                }
            for (const auto& block : blocks) encode_block(block, codes);
        }
        while (codes.size() % 64) codes.push_back(0xFE00);
        return codes;
    }

    // The words of one decode command, in 15-bit colour.
    static std::vector<u32> decode_command(const std::vector<u16>& codes) {
        std::vector<u32> words = {1u << 29 | 3u << 27 | u32(codes.size() / 2)};
        for (std::size_t i = 0; i < codes.size(); i += 2) words.push_back(codes[i] | u32(codes[i + 1]) << 16);
        return words;
    }

private:
    static s16 scale(int i) { return s16(std::lround(basis(i / 8, i % 8) * 65536)); }

    static void encode_block(const std::array<f64, 64>& block, std::vector<u16>& codes) {
        int run = -1;
        for (int k = 0; k < 64; ++k) {
            const int u = kZigzag[k] % 8, v = kZigzag[k] / 8;
            f64 sum = 0;
            for (int i = 0; i < 64; ++i) sum += block[i] * basis(u, i % 8) * basis(v, i / 8);
            const f64 step = k == 0 ? table(0) : table(k) * kQuantiser / 8.0;
            const s32 level = std::clamp(s32(std::lround(sum / step)), -512, 511);
            if (k == 0) codes.push_back(u16(kQuantiser << 10 | (level & 0x3FF)));
            else if (level == 0) continue;
            else codes.push_back(u16((k - run - 1) << 10 | (level & 0x3FF)));
            run = k;
        }
        codes.push_back(0xFE00);
    }
};
