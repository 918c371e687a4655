#include "game_disc/files/lettering.h"

#include <algorithm>
#include <cmath>

namespace {

// A stroke is a row of points, each a column and a line in one digit: line 0 is the top of capitals, 3 that of small
// letters, 8 where they stand, b the lowest. Between two points "~" and a third bend the stroke toward that one.
struct Letter {
    char sign;
    const char* strokes;
};

#define BOWL " 23 ~03 05 06 ~08 28 ~48 46 45 ~43 23"
#define RING "30 ~00 03 05 ~08 38 ~68 65 63 ~60 30"

// clang-format off
constexpr Letter kLetters[] = {
    {'A', "08 30 68, 15 55"}, {'B', "34 04 00 30 ~50 52 ~54 34 ~64 66 ~68 38 08 04"},
    {'C', "61 ~50 30 ~00 03 05 ~08 38 ~58 67"}, {'D', "00 20 ~60 63 65 ~68 28 08 00"},
    {'E', "50 00 08 58, 04 44"}, {'F', "50 00 08, 04 44"},
    {'G', "61 ~50 30 ~00 03 05 ~08 38 ~68 65 64 44"}, {'H', "00 08, 60 68, 04 64"}, {'I', "00 08"},
    {'J', "40 46 ~48 28 ~08 06"}, {'K', "00 08, 50 04 58"}, {'L', "00 08 48"}, {'M', "08 00 45 80 88"},
    {'N', "08 00 68 60"}, {'O', RING}, {'P', "08 00 30 ~60 62 ~65 35 05"}, {'Q', RING ", 45 68"},
    {'R', "08 00 30 ~60 62 ~64 34 04, 34 68"}, {'S', "61 ~50 30 ~00 02 ~04 34 ~64 66 ~68 38 ~18 07"},
    {'T', "00 60, 30 38"}, {'U', "00 05 ~08 38 ~68 65 60"}, {'V', "00 38 60"}, {'W', "00 28 42 68 80"},
    {'X', "00 68, 60 08"}, {'Y', "00 34 60, 34 38"}, {'Z', "00 60 08 68"},
    {'a', BOWL ", 43 48"}, {'b', "00 08," BOWL}, {'c', "44 ~43 23 ~03 05 06 ~08 28 ~48 47"}, {'d', "40 48," BOWL},
    {'e', "05 45 ~43 23 ~03 05 06 ~08 28 ~38 47"}, {'f', "30 ~10 12 18, 03 33"}, {'g', BOWL ", 43 49 ~4b 2b ~1b 0a"},
    {'h', "00 08, 05 ~03 23 ~43 45 48"}, {'i', "03 08, 00 00"}, {'j', "23 29 ~2b 0b, 20 20"},
    {'k', "00 08, 43 06 48"}, {'l', "00 06 ~08 18"}, {'m', "03 08, 05 ~03 23 ~43 45 48, 45 ~43 63 ~83 85 88"},
    {'n', "03 08, 05 ~03 23 ~43 45 48"}, {'o', BOWL}, {'p', "03 0b," BOWL}, {'q', "43 4b," BOWL},
    {'r', "03 08, 05 ~03 33"}, {'s', "43 23 ~03 05 ~06 26 ~46 47 ~48 28 08"}, {'t', "11 16 ~18 38, 03 33"},
    {'u', "03 06 ~08 28 ~48 46 43, 43 48"}, {'v', "03 28 43"}, {'w', "03 28 44 68 83"}, {'x', "03 48, 43 08"},
    {'y', "03 28, 43 1b"}, {'z', "03 43 08 48"},
    {'0', "20 ~00 02 06 ~08 28 38 ~58 56 52 ~50 30 20"}, {'1', "12 30 38"}, {'2', "02 ~00 20 30 ~50 52 ~54 08 58"},
    {'3', "01 ~00 20 30 ~50 52 ~54 34 24, 34 ~54 56 ~58 38 28 ~08 07"}, {'4', "48 40 05 55"},
    {'5', "50 00 03 33 ~53 55 56 ~58 38 28 ~08 07"}, {'6', "51 ~50 30 ~00 04 06 ~08 28 38 ~58 56 ~53 33 23 ~03 05"},
    {'7', "00 50 18"}, {'8', "20 ~00 02 ~04 24 34 ~54 52 ~50 30 20, 24 ~04 06 ~08 28 38 ~58 56 ~54 34"},
    {'9', "07 ~08 28 ~58 54 52 ~50 30 20 ~00 02 03 ~05 25 35 ~55 53"},
    {'.', "08 08"}, {',', "18 0a"}, {':', "04 04, 08 08"}, {';', "14 14, 18 0a"}, {'!', "00 05, 08 08"},
    {'?', "01 ~00 20 ~40 42 ~44 25, 28 28"}, {'\'', "00 02"}, {'"', "00 02, 20 22"}, {'-', "05 35"},
    {'+', "05 45, 23 27"}, {'*', "22 26, 03 45, 05 43"}, {'/', "08 40"}, {'\\', "00 48"}, {'|', "00 0a"},
    {'(', "20 ~00 03 05 ~08 28"}, {')', "00 ~20 23 25 ~28 08"}, {'[', "20 00 08 28"}, {']', "00 20 28 08"},
    {'{', "30 ~10 12 ~14 04 ~14 16 ~18 38"}, {'}', "00 ~20 22 ~24 34 ~24 26 ~28 08"}, {'<', "40 04 48"},
    {'>', "00 44 08"}, {'^', "02 20 42"}, {'`', "00 12"}, {'~', "05 ~13 25 ~37 45"},
    {'#', "10 18, 40 48, 03 53, 05 55"},
    {'%', "00 00, 68 68, 60 08"}, {'&', "68 02 ~00 20 ~40 41 ~43 06 ~08 28 ~58 65"},
    {'$', "61 ~50 30 ~00 02 ~04 34 ~64 66 ~68 38 ~18 07, 30 38"},
    {'@', "53 ~23 25 ~26 36 56 53 ~60 30 ~00 03 05 ~08 38 58"},
    {kCrossSign, "01 67, 61 07"}, {kSquareSign, "01 61 67 07 01"}, {kTriangleSign, "30 67 07 30"},
    {kCircleSign, "31 ~01 04 ~07 37 ~67 64 ~61 31"},
};
// clang-format on

struct Point {
    double x, y;
};
struct Line {
    Point from, to;
};

double distance_squared(Point p, const Line& line) {
    const double x = line.to.x - line.from.x, y = line.to.y - line.from.y, length = x * x + y * y;
    const double along = length > 0 ? ((p.x - line.from.x) * x + (p.y - line.from.y) * y) / length : 0;
    const double part = std::clamp(along, 0.0, 1.0);
    const double dx = p.x - line.from.x - part * x, dy = p.y - line.from.y - part * y;
    return dx * dx + dy * dy;
}

int digit(char sign) { return sign <= '9' ? sign - '0' : sign - 'a' + 10; }

// A letter's lines, in rows from its upper left corner. Strokes begin at whole pixels, so that small letters are sharp.
struct Shape {
    std::vector<Line> lines;
    int width = 0;  // in columns

    Shape(const char* strokes, const LetterPen& pen) {
        const double columns = pen.columns_a_row, stroke = pen.stroke;
        const auto place = [&](const char* at) {
            const double x = std::floor(digit(at[0]) * pen.height * columns / 12 + 0.49) + stroke * columns / 2;
            const double y = std::floor((pen.height - stroke) * digit(at[1]) / 8 + 0.49) + stroke / 2;
            width = std::max(width, int(std::ceil(x + stroke * columns / 2 - 0.25)));
            return Point{x / columns, y};
        };
        for (const char* at = strokes; *at;) {
            while (*at == ' ') ++at;
            Point last = place(at);
            for (at += 2; *at && *at != ',';) {
                while (*at == ' ') ++at;
                const bool is_bent = *at == '~';
                if (!is_bent) {
                    const Point next = place(at);
                    lines.push_back({last, next});
                    last = next;
                    at += 2;
                    continue;
                }
                const Point toward = place(at + 1), first = last, next = place(at + 4);
                constexpr int kPieces = 10;
                for (int i = 1; i <= kPieces; ++i) {
                    const double b = double(i) / kPieces, a = 1 - b;
                    const Point point{a * a * first.x + 2 * a * b * toward.x + b * b * next.x,
                                      a * a * first.y + 2 * a * b * toward.y + b * b * next.y};
                    lines.push_back({last, point});
                    last = point;
                }
                at += 6;
            }
            if (*at == ',') ++at;
        }
    }

    u8 cover(int column, int row, const LetterPen& pen) const {
        constexpr int kParts = 4;
        const double radius = pen.stroke / 2 + pen.outline;
        const auto is_within = [&](double x, double y, double distance) {
            const Point point{(column + x) / pen.columns_a_row, row + y};
            return distance > 0 && std::any_of(lines.begin(), lines.end(), [&](const Line& line) {
                       return distance_squared(point, line) <= distance * distance;
                   });
        };
        const double half = std::hypot(0.5 / pen.columns_a_row, 0.5);  // from the pixel's middle to its corners
        if (!is_within(0.5, 0.5, radius + half)) return 0;
        if (is_within(0.5, 0.5, radius - half)) return 255;
        int covered = 0;
        for (int i = 0; i < kParts * kParts; ++i)
            covered += is_within((i % kParts + 0.5) / kParts, (i / kParts + 0.5) / kParts, radius);
        return u8(covered * 255 / (kParts * kParts));
    }
};

const Letter* find(char sign) {
    const auto found = std::find_if(std::begin(kLetters), std::end(kLetters),
                                    [=](const Letter& letter) { return letter.sign == sign; });
    return found == std::end(kLetters) ? nullptr : found;
}

}  // namespace

bool has_letter(char sign) { return find(sign); }

Mask lettering(std::string_view text, const LetterPen& pen) {
    struct Placed {
        Shape shape;
        int x;
    };
    std::vector<Placed> letters;
    int x = 0;
    for (const char sign : text) {
        const Letter* letter = find(sign);
        if (!letter) {
            x += pen.height * 2 / 3;  // a space
            continue;
        }
        letters.push_back({Shape(letter->strokes, pen), x});
        x += letters.back().shape.width + pen.gap;
    }
    Mask mask(std::max(x - pen.gap, 0) + 2 * pen.margin, pen.full_height());
    for (const auto& [shape, left] : letters)
        for (int row = 0; row < mask.height; ++row)
            for (int column = 0; column < shape.width + 2 * pen.margin; ++column) {
                u8& cover = mask.at(left + column, row);
                cover = std::max(cover, shape.cover(column - pen.margin, row - pen.margin, pen));
            }
    return mask;
}
