/*
 * Makes a loading picture: the level seen from a camera, with its name in large white letters over
 * a soft shadow. Letters come out of three of the game's pictures where kLetters has them and are
 * otherwise drawn as strokes. Both kinds go into one layer of ink, the size of the picture, that
 * says how white each pixel becomes. When all lines are in it, the shadow is worked out from the
 * ink and both are blended into the view.
 */
#include "levels/attempt.h"
#include "levels/builder/arithmetic.h"
#include "levels/pictures/letter_face.h"
#include "levels/pictures/level_scene.h"
#include "levels/pictures/pictures.h"
#include "levels/tim.h"

#include <algorithm>

namespace {

constexpr s32 kPixels = kPictureWidth * kPictureHeight;

struct Spot {
    s32 x, y;
};
bool in_picture(s32 x, s32 y) { return x >= 0 && x < kPictureWidth && y >= 0 && y < kPictureHeight; }

struct Box {  // the last column and row lie outside
    s32 left, top, right, bottom;

    bool has(Spot spot) const { return spot.x >= left && spot.x < right && spot.y >= top && spot.y < bottom; }
    Box wider(s32 by) const { return {left - by, top - by, right + by, bottom + by}; }
    bool operator==(const Box&) const = default;
};

// --- The game's pictures ---------------------------------------------------------------------------------------------

constexpr u32 kEntries[3] = {367, 375, 380};  // of the game's data file, for messages

// Size, format and place must match exactly, because the boxes in kLetters are fixed pixel
// positions in these pictures.
LevelPicture read_picture(std::span<const u8> file, u32 entry) {
    struct Head {
        TimHeader tim;
        TimBlock block;
    };
    const std::string expected = "entry " + std::to_string(entry) + " is not a 640 x 480 16-bit picture";
    const CheckedBytes bytes{file, expected.c_str()};
    const auto [tim, block] = bytes.read<Head>(0);
    if (tim.id != 16 || tim.flags != 2 || block.x || block.y || block.width != kPictureWidth ||
        block.height != kPictureHeight)
        throw Fail(expected);
    const auto pixels = bytes.part(sizeof(Head), kPixels * sizeof(u16));
    LevelPicture picture(kPixels);
    std::memcpy(picture.data(), pixels.data(), pixels.size());
    return picture;
}

// Where a picture shows a letter: white, alone in its box, and of so many pixels.
struct LetterPlace {
    char letter;
    u8 picture;
    Box box;
    u32 pixels;
    s32 lower;  // than the line's top
};
// `box` and `pixels` also serve as proof that the right picture was given: copy_letter fails if
// what it finds differs. 'F' is 273 - 243 = 30 columns wide. A negative `lower`, as for 'A', lifts
// the letter above the line's top.
constexpr LetterPlace kLetters[] = {{'F', 1, {243, 151, 273, 210}, 1144, 1},  {'O', 0, {451, 169, 498, 227}, 1935, 1},
                                    {'U', 0, {96, 169, 144, 229}, 1934, 1},   {'R', 0, {203, 168, 257, 228}, 2015, 0},
                                    {'D', 2, {183, 217, 233, 274}, 2081, 2},  {'S', 0, {398, 169, 446, 230}, 1801, 1},
                                    {'G', 1, {367, 150, 412, 210}, 1745, 0},  {'E', 0, {317, 170, 350, 228}, 1359, 2},
                                    {'A', 0, {145, 166, 201, 232}, 1913, -2}, {'L', 0, {357, 169, 393, 227}, 1390, 1},
                                    {'T', 2, {342, 144, 385, 204}, 1354, 1}};

bool is_bright(u16 colour) {
    constexpr s64 kBright = 25;
    return builder_channel5(colour, 0) >= kBright && builder_channel5(colour, 1) >= kBright &&
           builder_channel5(colour, 2) >= kBright;
}

// Bright pixels that hang together, from `start` on. They are taken out of `bright`.
std::vector<Spot> take_region(std::vector<bool>& bright, const Box& within, Spot start) {
    // A stack instead of recursion, so a large region cannot exhaust the call stack. A pixel is
    // cleared when it is pushed, not when it is popped, and so enters the region once. Diagonal
    // neighbours do not connect.
    std::vector<Spot> region, open{start};
    const auto take = [&](Spot spot) {
        // `within` is the sole limit tested, so it must lie inside the picture.
        if (within.has(spot) && bright[spot.y * kPictureWidth + spot.x]) {
            bright[spot.y * kPictureWidth + spot.x] = false;
            return true;
        }
        return false;
    };
    take(start);
    while (!open.empty()) {
        const auto [x, y] = open.back();
        open.pop_back();
        region.push_back({x, y});
        for (const Spot next : {Spot{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}})
            if (take(next)) open.push_back(next);
    }
    return region;
}

// Regions are removed as they are found, so the scan meets each of them once. Equal sizes keep the
// first; without any bright pixel the result is empty.
std::vector<Spot> largest_region(const LevelPicture& picture, const Box& within) {
    std::vector<bool> bright(kPixels);
    for (s32 i = 0; i < kPixels; ++i) bright[i] = is_bright(picture[i]);
    std::vector<Spot> largest;
    for (s32 y = within.top; y < within.bottom; ++y)
        for (s32 x = within.left; x < within.right; ++x) {
            if (!bright[y * kPictureWidth + x]) continue;
            std::vector<Spot> region = take_region(bright, within, {x, y});
            if (region.size() > largest.size()) largest = std::move(region);
        }
    return largest;
}

Box box_around(const std::vector<Spot>& spots) {
    // Starts inside out, so that the first spot sets all four sides. No spots leave it that way,
    // and it then equals no real box.
    Box box{kPictureWidth, kPictureHeight, 0, 0};
    for (const auto [x, y] : spots)
        box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1), std::max(box.bottom, y + 1)};
    return box;
}

// --- Lettering -------------------------------------------------------------------------------------------------------

constexpr s32 kFull = 256;
using Ink = std::vector<s32>;  // how much of each pixel is lettering, up to kFull

// The squared distance of every pixel to the nearest of these; kFar beyond `limit`.
constexpr s32 kFar = 0x40000000;
// Each spot writes into a small square around it, so the cost grows with the spots and the limit,
// not with the picture. A limit of 2 reaches the eight neighbours.
std::vector<s32> distances(const std::vector<Spot>& spots, s32 limit) {
    std::vector<s32> map(kPixels, kFar);
    const s32 reach = s32(builder_isqrt(limit));
    for (const auto [x, y] : spots)
        for (s32 dy = -reach; dy <= reach; ++dy)
            for (s32 dx = -reach; dx <= reach; ++dx) {
                const s32 distance = dx * dx + dy * dy;
                if (distance > limit || !in_picture(x + dx, y + dy)) continue;
                s32& nearest = map[(y + dy) * kPictureWidth + x + dx];
                nearest = std::min(nearest, distance);
            }
    return map;
}

void add_ink(Ink& ink, s32 x, s32 y, s32 amount) {
    if (!in_picture(x, y)) return;
    s32& here = ink[y * kPictureWidth + x];
    // The larger amount wins instead of the sum, so the soft edges of letters that overlap do not
    // add up.
    here = std::max(here, amount);
}

// A letter of the game's, with the grey pixels around its bright ones.
void copy_letter(const LevelPicture& picture, const LetterPlace& place, s32 left, s32 top, Ink& ink) {
    constexpr s32 kAround = 3;
    // Looking a little beyond the box reveals a region that runs on past it; its box would then
    // differ from the expected one.
    const Box within = place.box.wider(kAround);
    const std::vector<Spot> region = largest_region(picture, within);
    if (region.size() != place.pixels || box_around(region) != place.box)
        throw Fail("a letter of entry " + std::to_string(kEntries[place.picture]) + " is not the one expected");
    // The soft grey edge of a letter is too dark for is_bright, so pixels that touch the region,
    // corners included, are taken too. Other bright specks in the box stay out.
    const std::vector<s32> away = distances(region, 2);
    for (s32 y = within.top; y < within.bottom; ++y)
        for (s32 x = within.left; x < within.right; ++x) {
            if (away[y * kPictureWidth + x] == kFar) continue;
            const s64 light = builder_luma(picture[y * kPictureWidth + x]);
            // The brightness becomes the ink: 15500 gives 128, half covered, and from 31000 on it
            // is full. The letter's box lands with its left side on `left`.
            add_ink(ink, left + x - place.box.left, top + place.lower + y - place.box.top,
                    s32(std::min<s64>(kFull, light * kFull / 31000)));
        }
}

struct Letter {
    const LetterPlace* place;  // null: one of our own
    FaceLetter drawn;
    s32 width() const { return place ? place->box.right - place->box.left : drawn.width; }
};

Letter find_letter(char sign) {
    constexpr s32 kHeight = 58, kBlank = 24;
    // A blank has width but no rows, so draw_letter puts down nothing for it.
    if (sign == ' ') return {nullptr, {kBlank, 0, {}}};
    const auto place = std::ranges::find(kLetters, sign, &LetterPlace::letter);
    if (place != std::end(kLetters)) return {place, {}};
    return {nullptr, face_draw(sign, kHeight, 0)};
}

void draw_letter(const FaceLetter& letter, s32 left, s32 top, Ink& ink) {
    for (s32 y = 0; y < letter.height; ++y)
        for (s32 x = 0; x < letter.width; ++x) {
            // Ink runs from 0 to full across one pixel around the outline: 8 parts outside give 0,
            // the outline itself 128, and 8 parts inside 256.
            const s32 inside = kFacePixel / 2 - letter.outside[y * letter.width + x];  // half covered at the outline
            // One row below the line's top, where `lower` puts 'O' and 'U' as well.
            add_ink(ink, left + x, top + 1 + y, std::clamp(inside * kFull / kFacePixel, 0, kFull));
        }
}

void letter_line(const std::array<LevelPicture, 3>& pictures, const std::string& text, s32 top, Ink& ink) {
    constexpr s32 kGap = 3, kLeastRim = 18;
    std::vector<Letter> letters;
    // Starts one gap short, since n letters have n - 1 gaps between them: widths 47 and 48 make 47
    // + 3 + 48 = 98.
    s32 width = -kGap;
    for (const char sign : text) {
        letters.push_back(find_letter(sign));
        width += letters.back().width() + kGap;
    }
    // Letters are not shrunk here; a word that would leave less than 18 columns free in total is
    // an error.
    if (width + kLeastRim > kPictureWidth) throw Fail("the word " + text + " is too long for the picture");
    s32 left = kPictureWidth / 2 - s32(builder_floor_div(width, 2));
    for (const Letter& letter : letters) {
        if (letter.place) copy_letter(pictures[letter.place->picture], *letter.place, left, top, ink);
        else draw_letter(letter.drawn, left, top, ink);
        left += letter.width() + kGap;
    }
}

// How dark the picture gets so far from the lettering: a shadow that fades at its end.
s32 shadow(s32 squared_distance) {
    if (squared_distance == kFar) return 0;
    // The distance in 256ths of a pixel is taken from 1357. Up to a squared distance of 16 the
    // shadow is full, 20 gives 1357 - 1144 = 213, 25 gives 77 and 28 just 3.
    return std::clamp(1357 - s32(builder_isqrt(s64(squared_distance) * kFull * kFull)), 0, kFull);
}

void put_lettering(const Ink& ink, LevelPicture& picture) {
    // The furthest squared distance at which `shadow` is still above 0. The two must change
    // together, or the shadow ends in a hard edge.
    constexpr s32 kShadowReach = 28;  // squared
    std::vector<Spot> lettered;
    for (s32 i = 0; i < kPixels; ++i)
        if (ink[i] >= kFull / 2) lettered.push_back({i % kPictureWidth, i / kPictureWidth});
    const std::vector<s32> away = distances(lettered, kShadowReach);
    for (s32 i = 0; i < kPixels; ++i) {
        const s32 dark = shadow(away[i]), white = ink[i];
        if (!dark && !white) continue;
        u16 colour = picture[i] & 0x8000;
        for (u32 k = 0; k < 3; ++k) {
            // Darkened first, then covered with white. A channel of 20 under half a shadow becomes
            // 10; under full shadow and half ink it becomes 31 * 128 / 256, rounded to 16. Bit 15
            // of the pixel is kept.
            const s64 channel = builder_channel5(picture[i], k) * (kFull - white) * (kFull - dark);
            colour |= (channel + 31 * kFull * white + kFull * kFull / 2) / (kFull * kFull) << 5 * k;
        }
        picture[i] = colour;
    }
}

}  // namespace

bool builder_loading_picture(std::span<const u8> level, const std::array<std::vector<u8>, 3>& letters_from,
                             const NameLines& lines, const LoadingCamera& camera, LevelPicture& picture,
                             std::string& error) {
    return attempt("level_loading", error, [&] {
        std::array<LevelPicture, 3> pictures;
        for (u32 i = 0; i < 3; ++i) pictures[i] = read_picture(letters_from[i], kEntries[i]);
        LevelPicture drawn = builder_draw_view(level, camera);
        if (lines[0].empty()) throw Fail("the name has no letters");
        Ink ink(kPixels);
        if (lines[1].empty()) {
            // A single line stands midway between the two tops used below, 168 and 241.
            letter_line(pictures, lines[0], 204, ink);
        } else {
            letter_line(pictures, lines[0], 168, ink);
            letter_line(pictures, lines[1], 241, ink);
        }
        // After both lines, so that they share one shadow and the shadow of one cannot darken the
        // letters of the other.
        put_lettering(ink, drawn);
        // `picture` changes here and not before, so a failure on the way leaves the caller's
        // picture as it was.
        picture = std::move(drawn);
    });
}
