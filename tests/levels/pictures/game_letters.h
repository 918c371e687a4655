// Stand-ins for the pictures of the game from which letters are cut: three of its labels, and three loading pictures.
#pragma once
#include "levels/pictures/letter_face.h"
#include "levels/pictures/pictures.h"
#include "levels/tim.h"

#include <algorithm>
#include <cstring>
#include <set>

// Colours here are 15-bit words with red in the low five bits, green in the middle and blue on
// top, so kLabelBox is red 3, green 12, blue 23.
constexpr u16 kLabelWhite = 0x7FFF, kLabelBox = 23 << 10 | 12 << 5 | 3, kLabelEdge = 6 << 10 | 3 << 5 | 1,
              kLabelFrame = 14 << 10 | 20 << 5 | 28;

// Lays the labels into video memory, side by side.
inline std::array<LabelRef, 3> put_game_labels(VramPixels& vram) {
    // Columns are counted in 16-bit words. The labels fill rows 256 to 303, so the palette in row
    // 320 lies clear of them.
    constexpr u32 kLeft = 640, kTop = 256, kPaletteTop = 320;
    const u16 palette[] = {0, kLabelBox, kLabelWhite, kLabelEdge, kLabelFrame};
    std::copy(std::begin(palette), std::end(palette), &vram[kPaletteTop][kLeft]);
    constexpr const char* kTexts[3][2] = {{"XXXP", "XANXRUM"}, {"FXXTIE", "LOXS"}, {"HX", "DXG"}};
    std::array<LabelRef, 3> labels;
    for (u32 i = 0; i < 3; ++i) {
        // Four 4-bit pixels share a word, the leftmost in its lowest bits. For x = 5 that is word
        // 1, shifted by 4; the old four bits are cleared first because signs are drawn over the
        // box.
        const auto put = [&](s32 x, s32 y, u32 index) {
            u16& pixels = vram[kTop + y][kLeft + i * 64 + x / 4];
            pixels = u16((pixels & ~(15 << x % 4 * 4)) | index << x % 4 * 4);
        };
        for (s32 y = 0; y < kLabelHeight; ++y)
            for (s32 x = 0; x < kLabelWidth; ++x) {
                const s32 from_edge = std::min({x, y, kLabelWidth - 1 - x, kLabelHeight - 1 - y});
                // The two outermost pixels get index 0, the next three the frame, and everything
                // from the fifth inwards the box.
                put(x, y, from_edge < 2 ? 0 : from_edge < 5 ? 4 : 1);
            }
        for (u32 line = 0; line < 2; ++line) {
            s32 left = 16;
            for (const char* sign = kTexts[i][line]; *sign; ++sign) {
                const FaceLetter letter = face_draw(*sign, 13, 2);
                // Pixels nearer than 4 to the letter become white, those from 4 to 19 its dark
                // edge; the rest keep the box.
                for (s32 at = 0; at < s32(letter.outside.size()); ++at)
                    if (letter.outside[at] < 20)
                        put(left + at % letter.width, (line ? 23 : 6) + at / letter.width,
                            letter.outside[at] < 4 ? 2 : 3);
                left += letter.width;
            }
        }
        // The palette's column counts in sixteens (640 / 16 = 40) beneath its row. The page is 10
        // + i with 16 added for the lower half of video memory, so row 256 becomes 0 within the
        // page.
        labels[i] = {u16(kPaletteTop << 6 | kLeft / 16), u16(16 | (kLeft / 64 + i)), 0, 0, u16(kTop % 256), 144, 48};
    }
    return labels;
}

// A letter of exactly so many pixels that touches all four sides of its box.
struct GameLetter {
    char sign;
    u32 picture;
    // Right and bottom lie just outside the box: the F, from 243 to 273, is 30 wide.
    s32 left, top, right, bottom;
    u32 pixels;
};
// Scales a drawn letter to the box, takes the pixels that lie deepest in it or nearest to it, and
// adds straight strokes to the sides until the count is right.
inline void put_game_letter(const GameLetter& letter, LevelPicture& picture) {
    const FaceLetter face = face_draw(letter.sign, 60, 0);
    const s32 width = letter.right - letter.left, height = letter.bottom - letter.top;
    std::vector<std::pair<s32, s32>> nearest;  // how far outside the letter, and which pixel
    for (s32 i = 0; i < width * height; ++i)
        nearest.push_back(
            {face.outside[i / width * face.height / height * face.width + i % width * face.width / width], i});
    // Pairs sort by distance and then by pixel, so equal distances are always taken in the same
    // order.
    std::sort(nearest.begin(), nearest.end());

    std::set<s32> pixels;
    // The strokes add pixels of their own, so the core shrinks by one each round until both
    // together give letter.pixels. Only an exact match ends the loop, so a changed box or count
    // must still allow one.
    for (u32 core = letter.pixels; pixels.size() != letter.pixels; --core) {
        pixels.clear();
        for (u32 i = 0; i < core; ++i) pixels.insert(nearest[i].second);
        const auto by_column = [&](s32 a, s32 b) { return a % width < b % width; };
        // Pixels are numbered row by row, so the set's first and last are in the highest and
        // lowest rows; the columns need a search.
        const s32 highest = *pixels.begin(), lowest = *pixels.rbegin(),
                  leftmost = *std::min_element(pixels.begin(), pixels.end(), by_column),
                  rightmost = *std::max_element(pixels.begin(), pixels.end(), by_column);
        for (s32 i = highest; i >= 0; i -= width) pixels.insert(i);
        for (s32 i = lowest; i < width * height; i += width) pixels.insert(i);
        for (s32 i = leftmost; i >= leftmost - leftmost % width; --i) pixels.insert(i);
        for (s32 i = rightmost; i < rightmost - rightmost % width + width; ++i) pixels.insert(i);
    }
    for (const s32 i : pixels)
        picture[(letter.top + i / width) * kPictureWidth + letter.left + i % width] = 30 << 10 | 30 << 5 | 30;
}

inline std::array<std::vector<u8>, 3> game_loading_pictures() {
    // The second number picks the loading picture, the last is the exact pixel count. Letters that
    // share a picture have boxes that do not overlap.
    constexpr GameLetter kLetters[] = {
        {'F', 1, 243, 151, 273, 210, 1144}, {'O', 0, 451, 169, 498, 227, 1935}, {'U', 0, 96, 169, 144, 229, 1934},
        {'R', 0, 203, 168, 257, 228, 2015}, {'D', 2, 183, 217, 233, 274, 2081}, {'S', 0, 398, 169, 446, 230, 1801},
        {'G', 1, 367, 150, 412, 210, 1745}, {'E', 0, 317, 170, 350, 228, 1359}, {'A', 0, 145, 166, 201, 232, 1913},
        {'L', 0, 357, 169, 393, 227, 1390}, {'T', 2, 342, 144, 385, 204, 1354}};
    std::array<std::vector<u8>, 3> files;
    for (u32 i = 0; i < 3; ++i) {
        LevelPicture picture(kPictureWidth * kPictureHeight, 10 << 10 | 8 << 5 | 4);
        for (const GameLetter& letter : kLetters)
            if (letter.picture == i) put_game_letter(letter, picture);
        // The one-pixel picture only serves to get a file of the right size with its headers; the
        // copy below replaces all its pixels.
        files[i] = package_make_tim16({1, 1, {0}}, kPictureWidth, kPictureHeight);
        std::memcpy(&files[i][sizeof(TimHeader) + sizeof(TimBlock)], picture.data(), picture.size() * sizeof(u16));
    }
    return files;
}
