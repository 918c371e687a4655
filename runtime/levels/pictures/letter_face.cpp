/*
 * Draws a character as strokes of even thickness and reports, for each pixel, how far it lies from
 * their outline. The points of kFace are scaled to the wanted size, joined into lines, and every
 * pixel's middle is measured against every piece of line; the nearest one counts. Callers turn
 * these distances into edges or soft outlines themselves. Coordinates are in parts of a pixel,
 * kFacePixel to one.
 */
#include "levels/pictures/letter_face.h"

#include "levels/builder/arithmetic.h"

#include <algorithm>
#include <map>
#include <string_view>

namespace {

// Two characters a point: the column, then the row, counted from 'a'. Rows go down to 'q'. A blank begins a new line.
const std::map<char, std::string_view> kFace{
    {'A', "aqfakq clil"},
    {'B', "aagaibjdjfihghah ghjikkknjpgqaqaa"},
    {'C', "kdjbgaeabbadanbpeqgqjpkn"},
    {'D', "aaaqfqipkmkeibfaaa"},
    {'E', "jaaaaqjq ahhh"},
    {'F', "jaaaaq ahhh"},
    {'G', "kdjbgaeabbadanbpeqgqjpknkigi"},
    {'H', "aaaq kakq ahkh"},
    {'I', "aaaq"},
    {'J', "iaimhpfqdqbpam"},
    {'K', "aaaq jaai dfkq"},
    {'L', "aaaqiq"},
    {'M', "aqaagjmamq"},
    {'N', "aqaakqka"},
    {'O', "eagajbkdknjpgqeqbpanadbbea"},
    {'P', "aqaagajbkdkfjhgiai"},
    {'Q', "eagajbkdknjpgqeqbpanadbbea glkq"},
    {'R', "aqaagajbkdkfjhgiai fikq"},
    {'S', "kdjbgaeabbadaebgehgijjklknjpgqeqbpan"},
    {'T', "aaka fafq"},
    {'U', "aaanbpeqgqjpknka"},
    {'V', "aafqka"},
    {'W', "aadqhelqoa"},
    {'X', "aakq kaaq"},
    {'Y', "aafika fifq"},
    {'Z', "aakaaqkq"},
    {'0', "dafaibjdjnipfqdqbpanadbbda"},
    {'1', "addadq"},
    {'2', "adbbdagaibjdjfihaqjq"},
    {'3', "abdagaibjdjfiheh ihjjjnipgqdqap"},
    {'4', "gqgaallk"},
    {'5', "iabaahdgggiijkjnipgqdqao"},
    {'6', "ibgaeabbaeanbpeqfqipjnjkiifhdhak"},
    {'7', "aajadq"},
    {'8', "dagaibjeihgidibhaebbda digijkjogqdqaoakdi"},
    {'9', "bpdqfqipjmjdibfaeabbadagbiejgjjg"},
    {'-', "aigi"},
    {'.', "aqaq"},
    {',', "bpar"},
    {':', "afaf anan"},
    {'!', "aaak aqaq"},
    {'?', "adbbdagaibjeihekel eqeq"},
    {'\'', "aaad"},
    {'&', "kqbebcdafahchdakandqgqkk"},
    {'+', "aigi dfdl"},
    {'/', "gaaq"},
    {'(', "dabdbndq"},
    {')', "aacdcnaq"},
};

struct Point {
    s64 x, y;
};
using Line = std::vector<Point>;

constexpr s32 kRows = 16;  // between the middles of the highest and the lowest stroke

// 'a' lies at `from` and 'q', 16 steps on, at `from + size`; 'i' is halfway. Points are read in
// pairs, so a stray character in kFace would shift those after it or read past the end.
std::vector<Line> lines_of(std::string_view points, s64 size, s64 from) {
    const auto place = [&](char sign) { return from + (sign - 'a') * size / kRows; };
    std::vector<Line> lines(1);
    for (std::size_t i = 0; i < points.size();)
        if (points[i] == ' ') lines.emplace_back(), ++i;
        else lines.back().push_back({place(points[i]), place(points[i + 1])}), i += 2;
    return lines;
}

s64 squared(Point a) { return a.x * a.x + a.y * a.y; }

// Distance to a piece of line, ends included, which makes the ends round. From (0, 0) to (10, 0),
// the point (4, 3) has across = 30 and gives 900 / 100 = 9. A piece without length, such as the
// dot "aqaq", leaves at the first test and never divides by zero.
s64 squared_distance(Point point, Point from, Point to) {
    const Point along{to.x - from.x, to.y - from.y}, away{point.x - from.x, point.y - from.y};
    const s64 passed = along.x * away.x + along.y * away.y, length = squared(along);
    if (passed <= 0) return squared(away);
    if (passed >= length) return squared({point.x - to.x, point.y - to.y});
    const s64 across = along.x * away.y - along.y * away.x;
    return across * across / length;
}

}  // namespace

FaceLetter face_draw(char sign, s32 height, s32 margin) {
    const auto known = kFace.find(sign);
    // Strokes are a fifth of the height thick. Their middles keep half a stroke from top and
    // bottom, so the outline fills the height.
    const s64 tall = height * kFacePixel, stroke = tall / 5;
    const std::vector<Line> lines =
        lines_of(known != kFace.end() ? known->second : kFace.at('?'), tall - stroke, margin * kFacePixel + stroke / 2);
    s64 right = 0;
    for (const Line& line : lines)
        for (const Point& point : line) right = std::max(right, point.x);

    // `right` already includes the left margin, so one more is added here. The width thus follows
    // from the character's own points.
    FaceLetter letter{s32((right + stroke / 2) / kFacePixel) + margin, height + 2 * margin, {}};
    for (s32 y = 0; y < letter.height; ++y)
        for (s32 x = 0; x < letter.width; ++x) {
            const Point middle{x * kFacePixel + kFacePixel / 2, y * kFacePixel + kFacePixel / 2};
            // A start further off than the height, which any nearer piece replaces.
            s64 nearest = squared({tall, tall});
            for (const Line& line : lines)
                for (std::size_t i = 1; i < line.size(); ++i)
                    nearest = std::min(nearest, squared_distance(middle, line[i - 1], line[i]));
            letter.outside.push_back(s32(builder_isqrt(nearest) - stroke / 2));
        }
    return letter;
}
