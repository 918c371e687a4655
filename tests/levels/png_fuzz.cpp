// Pictures of any size, form and content, in chunks that are whole; and any bytes at all.
#include "host/pictures.h"
#include "levels/png.h"

#include <algorithm>
#include <cstdlib>
#include <fuzzer/FuzzedDataProvider.h>

// A decoder may refuse a file, but once it accepts one the pixels must fill width times height
// exactly; the abort makes the fuzzer report it.
static void decode(const std::vector<u8>& file) {
    RgbaPicture picture;
    if (package_png_decode(file, picture) && picture.pixels.size() != std::size_t(picture.width) * picture.height)
        std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    std::vector<u8> file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    // The first round puts the raw input right behind the signature, so that it reaches the
    // reading of chunks.
    file.insert(file.end(), data, data + size);
    decode(file);

    FuzzedDataProvider input(data, size);
    const u8 width = input.ConsumeIntegral<u8>(), height = input.ConsumeIntegral<u8>();
    const u8 depth = input.PickValueInArray<u8>({8, 1, 2, 4}), type = input.PickValueInArray<u8>({3, 0, 2, 4, 6});
    const u32 channels = type == 2 ? 3 : type == 4 ? 2 : type == 6 ? 4 : 1;
    // Keeps the signature only. The second round builds whole chunks from the same input, to get
    // past the checks that raw bytes rarely pass.
    file.resize(8);
    png_write_chunk(file, "IHDR", std::vector<u8>{0, 0, 0, width, 0, 0, 0, height, depth, type, 0, 0, 0});
    png_write_chunk(file, "PLTE", input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>()));
    png_write_chunk(file, "tRNS", input.ConsumeBytes<u8>(input.ConsumeIntegral<u8>()));
    std::vector<u8> rows = input.ConsumeRemainingBytes<u8>();
    // A row is one filter byte and its bits rounded up to bytes: 3 pixels of 2 bits take 1 + 1.
    // Short input is filled up with zeros, and the cap is the most that a stored block's 16-bit
    // length can tell.
    rows.resize(std::min<std::size_t>(((channels * depth * width + 7) / 8 + 1) * height, 0xFFFF));
    const u16 length = u16(rows.size());
    std::vector<u8> stream = {0x78, 1, 1, u8(length), u8(length >> 8), u8(~length), u8(~length >> 8)};
    stream.insert(stream.end(), rows.begin(), rows.end());
    png_write_chunk(file, "IDAT", stream);
    decode(file);
    return 0;
}
