// With VG_TEST_PICTURES a folder, tests leave there what they drew, to be looked at.
#pragma once
#include "host/present.h"
#include "levels/pictures/pictures.h"
#include "levels/png.h"

#include <cstdlib>
#include <fstream>

// The folder has to exist already: a stream that cannot open its file writes nothing and reports
// nothing, so the test goes on.
inline void show(const std::string& name, const RgbaPicture& picture) {
    const char* folder = std::getenv("VG_TEST_PICTURES");
    if (!folder) return;
    const std::vector<u8> png = package_png_encode(picture);
    std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
}
inline void show(const std::string& name, const OverlayPiece& piece) {
    // Copies the piece's pixels, which takes its rows to follow one another without gaps.
    show(name, {piece.width, piece.height, {piece.pixels, piece.pixels + piece.width * piece.height}});
}
inline void show(const std::string& name, const u16* pixels, u32 width, u32 height) {
    RgbaPicture picture{width, height, {}};
    // Each five-bit channel moves to the top of its byte, red lowest, so 31 becomes 248. Bit 15 is
    // dropped and every pixel made opaque.
    for (u32 i = 0; i < width * height; ++i)
        picture.pixels.push_back((pixels[i] & 31) << 3 | (pixels[i] >> 5 & 31) << 11 | (pixels[i] >> 10 & 31) << 19 |
                                 0xFF000000);
    show(name, picture);
}
inline void show(const std::string& name, const LevelPicture& picture) {
    show(name, picture.data(), kPictureWidth, kPictureHeight);
}
