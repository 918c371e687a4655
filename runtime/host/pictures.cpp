#include "host/pictures.h"

#include "host/files.h"

#include <algorithm>
#include <array>

namespace {

void put_big_endian(std::vector<u8>& out, u32 value) {
    for (int shift = 24; shift >= 0; shift -= 8) out.push_back(u8(value >> shift));
}

u32 adler32(std::span<const u8> data) {
    u32 a = 1, b = 0;
    for (const u8 byte : data) {
        a = (a + byte) % 65521;
        b = (b + a) % 65521;
    }
    return b << 16 | a;
}

// A zlib stream whose blocks are stored as they are: quick to write, and nobody keeps these pictures for long.
std::vector<u8> zlib_stored(std::span<const u8> data) {
    constexpr std::size_t kBlock = 0xFFFF;
    std::vector<u8> out = {0x78, 0x01};
    out.reserve(data.size() + data.size() / kBlock * 5 + 16);
    std::span<const u8> rest = data;
    do {  // no data are an empty block
        const std::span<const u8> block = rest.first(std::min(kBlock, rest.size()));
        rest = rest.subspan(block.size());
        const std::size_t size = block.size();
        out.insert(out.end(), {u8(rest.empty()), u8(size), u8(size >> 8), u8(~size), u8(~size >> 8)});
        out.insert(out.end(), block.begin(), block.end());
    } while (!rest.empty());
    put_big_endian(out, adler32(data));
    return out;
}

}  // namespace

u32 platform_crc32(const void* data, std::size_t size, u32 crc) {
    static const std::array<u32, 256> table = [] {
        std::array<u32, 256> values;
        for (u32 i = 0; i < 256; ++i) {
            u32 value = i;
            for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? 0xEDB88320 : 0);
            values[i] = value;
        }
        return values;
    }();
    const u8* bytes = static_cast<const u8*>(data);
    for (std::size_t i = 0; i < size; ++i) crc = crc >> 8 ^ table[(crc ^ bytes[i]) & 0xFF];
    return crc;
}

void png_write_chunk(std::vector<u8>& out, const char (&type)[5], std::span<const u8> data) {
    put_big_endian(out, u32(data.size()));
    const std::size_t checked = out.size();
    out.insert(out.end(), type, type + 4);
    out.insert(out.end(), data.begin(), data.end());
    put_big_endian(out, ~platform_crc32(out.data() + checked, out.size() - checked, ~0u));
}

std::vector<u8> png_encode(const void* pixels, u32 width, u32 height, u32 pitch, bool with_alpha) {
    const u32 channels = with_alpha ? 4 : 3;
    std::vector<u8> picture;
    picture.reserve(std::size_t(height) * (channels * std::size_t(width) + 1));
    for (u32 y = 0; y < height; ++y) {
        const u8* row = static_cast<const u8*>(pixels) + std::size_t(y) * pitch;
        picture.push_back(0);  // no filter
        for (u32 x = 0; x < width; ++x) picture.insert(picture.end(), row + 4 * x, row + 4 * x + channels);
    }

    constexpr u8 kRgb = 2, kRgba = 6;
    std::vector<u8> header;
    put_big_endian(header, width);
    put_big_endian(header, height);
    header.insert(header.end(), {8, with_alpha ? kRgba : kRgb, 0, 0, 0});  // 8 bits a channel

    std::vector<u8> file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    png_write_chunk(file, "IHDR", header);
    png_write_chunk(file, "IDAT", zlib_stored(picture));
    png_write_chunk(file, "IEND", {});
    return file;
}

bool platform_write_png(const std::string& path, const void* pixels, u32 width, u32 height, u32 pitch) {
    return files_write(path, png_encode(pixels, width, height, pitch, false));
}
