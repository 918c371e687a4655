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
    for (std::size_t at = 0; at < data.size(); at += kBlock) {
        const std::size_t size = std::min(kBlock, data.size() - at);
        const bool last = at + size == data.size();
        out.insert(out.end(), {u8(last), u8(size), u8(size >> 8), u8(~size), u8(~size >> 8)});
        out.insert(out.end(), data.begin() + at, data.begin() + at + size);
    }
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

bool platform_write_png(const std::string& path, const void* pixels, u32 width, u32 height, u32 pitch) {
    std::vector<u8> picture;
    picture.reserve(std::size_t(height) * (3 * std::size_t(width) + 1));
    for (u32 y = 0; y < height; ++y) {
        const u8* row = static_cast<const u8*>(pixels) + std::size_t(y) * pitch;
        picture.push_back(0);  // no filter
        for (u32 x = 0; x < width; ++x) picture.insert(picture.end(), row + 4 * x, row + 4 * x + 3);
    }

    std::vector<u8> header;
    put_big_endian(header, width);
    put_big_endian(header, height);
    header.insert(header.end(), {8, 2, 0, 0, 0});  // 8 bits each of red, green and blue

    std::vector<u8> file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    png_write_chunk(file, "IHDR", header);
    png_write_chunk(file, "IDAT", zlib_stored(picture));
    png_write_chunk(file, "IEND", {});
    return files_write(path, file);
}
