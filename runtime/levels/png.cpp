/*
 * Reads PNG files into 32-bit pixels and hands pictures to the host's encoder. Decoding gathers
 * the chunks, checks the header, inflates the data and then goes down the rows, undoing each row's
 * filter before its colours are unpacked. Each row needs the restored bytes of the one above, so
 * the rows must be taken in order. The size can also be had from the header alone.
 */
#include "levels/png.h"

#include "host/pictures.h"
#include "levels/inflate.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr u8 kSignature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
constexpr std::size_t kHeaderSize = 13;

enum ColourType : u8 { grey = 0, rgb = 2, palette = 3, grey_alpha = 4, rgba = 6 };

u32 big_endian(const u8* bytes) { return u32(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3]; }

bool is_png(std::span<const u8> file) {
    return file.size() >= sizeof kSignature && std::equal(std::begin(kSignature), std::end(kSignature), file.begin());
}

// --- Reading -----------------------------------------------------------------------------------------

struct Parts {
    std::span<const u8> header, colours, alphas;
    std::vector<u8> data;  // the picture's chunks together: a zlib stream
};

bool find_parts(std::span<const u8> file, Parts& parts) {
    // A chunk is its length, type, content and CRC, so 12 bytes besides the content. The loop's
    // condition keeps the subtraction below from going under zero.
    for (file = file.subspan(sizeof kSignature); file.size() >= 12;) {
        const u32 size = big_endian(&file[0]);
        if (size > file.size() - 12) return false;
        const auto is = [&](const char* type) { return std::memcmp(&file[4], type, 4) == 0; };
        const std::span<const u8> chunk = file.subspan(8, size);
        if (is("IHDR")) {
            // A header that was accepted is never empty, so an empty span means that none has come
            // yet.
            if (size < kHeaderSize || !parts.header.empty()) return false;  // whoever asked for the size saw the first
            parts.header = chunk;
        }
        if (is("PLTE")) parts.colours = chunk;
        if (is("tRNS")) parts.alphas = chunk;
        // The stream may be cut anywhere between chunks, so it can only be inflated once they are
        // joined.
        if (is("IDAT")) parts.data.insert(parts.data.end(), chunk.begin(), chunk.end());
        if (is("IEND")) break;
        file = file.subspan(12 + size);
    }
    return !parts.header.empty();
}

u32 channels_of(u8 colour_type, u8 depth) {  // 0: not read here
    switch (colour_type) {
        case grey: return depth == 8 ? 1 : 0;
        case rgb: return depth == 8 ? 3 : 0;
        case grey_alpha: return depth == 8 ? 2 : 0;
        case rgba: return depth == 8 ? 4 : 0;
        case palette: return depth == 1 || depth == 2 || depth == 4 || depth == 8 ? 1 : 0;
        default: return 0;
    }
}

// On a tie left goes before up and up before corner, as PNG lays down; another order would spoil
// the picture. For left 10, up 20 and corner 12 the sum is 18, the distances are 8, 2 and 6, and
// up is chosen.
u8 package_paeth(u8 left, u8 up, u8 corner) {  // the neighbour closest to left + up - corner
    const int to_left = std::abs(up - corner), to_up = std::abs(left - corner),
              to_corner = std::abs(left + up - 2 * corner);
    if (to_left <= to_up && to_left <= to_corner) return left;
    return to_up <= to_corner ? up : corner;
}

// `row` and `above` begin with a pixel of zeros, the neighbour of the first.
template <class Guess>
void add_guess(u8* row, const u8* above, u32 stride, u32 pixel, Guess guess) {
    // This must run from left to right, since the guess uses the byte one pixel back after it was
    // restored. Sums wrap at 256: 200 and 100 give 44.
    for (u32 i = pixel; i < pixel + stride; ++i)
        row[i] = u8(row[i] + guess(row[i - pixel], above[i], above[i - pixel]));
}
bool undo_filter(u8 filter, u8* row, const u8* above, u32 stride, u32 pixel) {
    switch (filter) {
        case 0: return true;
        case 1: add_guess(row, above, stride, pixel, [](u8 left, u8, u8) { return left; }); return true;
        case 2: add_guess(row, above, stride, pixel, [](u8, u8 up, u8) { return up; }); return true;
        case 3:
            add_guess(row, above, stride, pixel, [](u8 left, u8 up, u8) { return u8((left + up) / 2); });
            return true;
        case 4: add_guess(row, above, stride, pixel, package_paeth); return true;
        default: return false;
    }
}

constexpr u32 rgba_pixel(u32 red, u32 green, u32 blue, u32 alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

bool palette_row(const Parts& parts, u32 depth, const u8* row, std::span<u32> out) {
    for (u32 x = 0; x < out.size(); ++x) {
        const u32 bit = x * depth;
        // The leftmost pixel lies in the highest bits of a byte. At depth 2, pixel 5 starts at bit
        // 10: byte 1, shifted right by 4, masked with 3.
        const u32 index = row[bit / 8] >> (8 - depth - bit % 8) & ((1u << depth) - 1);
        // Also refuses a picture without a colour table, at its first pixel.
        if (index * 3 + 2 >= parts.colours.size()) return false;
        const u8* colour = &parts.colours[index * 3];
        // The table of alphas may be shorter than that of the colours; the rest are opaque.
        out[x] = rgba_pixel(colour[0], colour[1], colour[2], index < parts.alphas.size() ? parts.alphas[index] : 255);
    }
    return true;
}

// The default stands for rgba: channels_of has refused unknown types before, and palettes go
// through palette_row.
void colour_row(u8 colour_type, const u8* row, std::span<u32> out) {
    for (u32& pixel : out) {
        switch (colour_type) {
            case grey: pixel = rgba_pixel(row[0], row[0], row[0], 255), row += 1; break;
            case grey_alpha: pixel = rgba_pixel(row[0], row[0], row[0], row[1]), row += 2; break;
            case rgb: pixel = rgba_pixel(row[0], row[1], row[2], 255), row += 3; break;
            default: pixel = rgba_pixel(row[0], row[1], row[2], row[3]), row += 4; break;
        }
    }
}

}  // namespace

std::optional<PngSize> package_png_size(std::span<const u8> file) {
    // 29 bytes are the signature's 8, the length and type of the first chunk, and the 13 of the
    // header.
    if (file.size() < 29 || !is_png(file) || std::memcmp(&file[12], "IHDR", 4) != 0) return std::nullopt;
    return PngSize{big_endian(&file[16]), big_endian(&file[20])};
}

bool package_png_decode(std::span<const u8> file, RgbaPicture& picture) {
    Parts parts;
    if (!is_png(file) || !find_parts(file, parts)) return false;
    const u32 width = big_endian(&parts.header[0]), height = big_endian(&parts.header[4]);
    const u8 depth = parts.header[8], colour_type = parts.header[9], interlaced = parts.header[12];
    const u32 channels = channels_of(colour_type, depth);
    // A side of 0 wraps round to the largest number and is refused by the same comparison. 2048
    // still passes, 2049 does not. These limits also keep the sizes worked out below small.
    if (width - 1 >= kMostPngSide || height - 1 >= kMostPngSide || interlaced || !channels) return false;

    constexpr std::size_t kZlibHeader = 2, kZlibEnd = 4;
    // Rows are filled up to whole bytes: 5 pixels of 2 bits take 2 bytes. Filters look back at
    // least one byte, even where a pixel is smaller.
    const u32 stride = (channels * depth * width + 7) / 8, pixel = std::max(channels * depth / 8, 1u);
    std::vector<u8> packed_rows;
    // The inflater wants the bare stream, without zlib's two bytes in front. What comes out has a
    // filter byte before each row, hence stride + 1.
    if (parts.data.size() < kZlibHeader + kZlibEnd ||
        !package_inflate_buffer(std::span(parts.data).subspan(kZlibHeader), packed_rows,
                                std::size_t(stride + 1) * height))
        return false;

    picture = {width, height, std::vector<u32>(std::size_t(width) * height)};
    // Both start as zeros, which is what PNG puts above the first row. The leading pixel is never
    // written, so it stays zero through all the swaps.
    std::vector<u8> row(pixel + stride), above(pixel + stride);
    for (u32 y = 0; y < height; ++y) {
        const u8* packed = &packed_rows[std::size_t(stride + 1) * y];
        std::copy_n(packed + 1, stride, &row[pixel]);
        // From here on a failure leaves the picture with only the rows before it filled.
        if (!undo_filter(packed[0], row.data(), above.data(), stride, pixel)) return false;
        const std::span<u32> out = std::span(picture.pixels).subspan(std::size_t(width) * y, width);
        if (colour_type != palette) colour_row(colour_type, &row[pixel], out);
        else if (!palette_row(parts, depth, &row[pixel], out)) return false;
        row.swap(above);
    }
    return true;
}

std::vector<u8> package_png_encode(const RgbaPicture& picture) {
    return png_encode(picture.pixels.data(), picture.width, picture.height, 4 * picture.width, true);
}
