/*
 * Letters a new name onto a 144 x 48 sprite, with three of the game's labels as the source of its
 * letters. Each label is read from video memory into colours, a box colour and two lines of text;
 * letters are cut from those lines, or drawn as strokes where kLetters lacks them. From there on
 * the work is done in shades: label 1 with its box emptied becomes a grid of cells, scaled letters
 * are blended over it, and the cells end as palette indices. A label's box colour must be known
 * before its shades, and its lines before its letters.
 */
#include "levels/attempt.h"
#include "levels/builder/arithmetic.h"
#include "levels/pictures/letter_face.h"
#include "levels/pictures/pictures.h"

#include <algorithm>

// A label is a framed box of one colour with white letters in it, whose edges shade into other colours. Shades count
// from black, 0, through the box's colour to white.
namespace {

// kNothing is not shade 0, which is black: it marks a pixel that does not belong to a letter, so
// what lies beneath stays.
constexpr s32 kBoxShade = 256, kWhiteShade = 512, kNothing = -1;
// Both ends belong to the box. Text is sought one pixel further in, so that a white frame does not
// count as lettering.
constexpr s32 kBoxLeft = 5, kBoxRight = 138, kBoxTop = 5, kBoxBottom = 42;

bool is_white(u16 colour) { return (colour & 0x7FFF) == 0x7FFF; }

struct Rows {
    s32 first, last;
    s32 height() const { return last - first + 1; }
};

struct Label {
    std::vector<u16> colours;  // 0: transparent
    u16 box;
    std::array<Rows, 2> lines;

    u16 at(s32 row, s32 column) const { return colours[row * kLabelWidth + column]; }
    // Two straight scales that meet at the box's colour. With a box of 100000, a light of 50000
    // gives 128 and one of 174000 gives 256 + 74000 * 256 / 148000 = 384. A black box has no
    // darker side, hence the test of `middle` before the division.
    s32 shade(u16 colour) const {
        constexpr s64 kBrightest = 248000;
        const s64 light = builder_luma8(colour), middle = builder_luma8(box);
        if (light <= middle) return middle ? s32(light * kBoxShade / middle) : 0;
        return s32(kBoxShade + std::min<s64>(kBoxShade, (light - middle) * kBoxShade / (kBrightest - middle)));
    }
};

// The box is the commonest colour that is neither transparent nor white. Bit 15 is ignored in the
// count and dropped from the result; on a tie the colour met first, row by row, wins.
u16 find_box_colour(const std::vector<u16>& colours) {
    std::vector<u32> counts(0x8000);
    for (const u16 colour : colours)
        if (colour && !is_white(colour)) ++counts[colour & 0x7FFF];
    const u32 most = *std::max_element(counts.begin(), counts.end());
    if (!most) throw Fail("a label has no box");
    const auto is_box = [&](u16 colour) { return counts[colour & 0x7FFF] == most; };
    return *std::find_if(colours.begin(), colours.end(), is_box) & 0x7FFF;
}

// The lines part at the row with the least white, close to the middle.
std::array<Rows, 2> find_lines(const Label& label) {
    std::array<s32, kLabelHeight> white{};
    for (s32 row = kBoxTop + 1; row < kBoxBottom; ++row)
        for (s32 column = kBoxLeft + 1; column < kBoxRight; ++column) white[row] += is_white(label.at(row, column));
    // The search runs from first + 6 to last - 6, so the upper line keeps at least 7 rows and the
    // lower at least 6. A label without white ends with first == last and fails below.
    constexpr s32 kShortestLine = 6;
    s32 first = 0, last = kLabelHeight - 1;
    while (first < last && !white[first]) ++first;
    while (last > first && !white[last]) --last;
    // Pairs compare the white count first, then the distance from row 24; a full tie keeps the
    // higher row.
    const auto from_middle = [&](s32 row) { return std::pair(white[row], std::abs(row - kLabelHeight / 2)); };
    s32 gap = first + kShortestLine;
    if (gap >= last - kShortestLine + 1) throw Fail("a label has no two lines of text");
    for (s32 row = gap; row < last - kShortestLine + 1; ++row)
        if (from_middle(row) < from_middle(gap)) gap = row;
    return {{{first, gap}, {gap + 1, last}}};
}

Label read_label(const VramPixels& vram, const LabelRef& ref) {
    if (ref.mode != 0 || ref.width != kLabelWidth || ref.height != kLabelHeight)
        throw Fail("a label sprite is not 144 x 48, 4-bit");
    Label label{};
    for (s32 row = 0; row < kLabelHeight; ++row)
        for (s32 column = 0; column < kLabelWidth; ++column) {
            // A page is 256 texels wide and its bit 4 selects the lower half of video memory. A
            // 16-bit word holds four 4-bit texels, the leftmost in the lowest bits: x = 6 is bits
            // 8 to 11 of word 1.
            const u32 x = (ref.page & 15) * 256 + ref.u + column, y = ref.v + (ref.page >> 4 & 1) * 256 + row;
            const u32 index = vram[y & 511][x >> 2 & 1023] >> 4 * (x & 3) & 15;
            // The low six bits of the palette's place count steps of 16 colours, the bits above
            // them are its row.
            label.colours.push_back(vram[ref.palette >> 6 & 511][(ref.palette & 63) * 16 + index]);
        }
    label.box = find_box_colour(label.colours);
    label.lines = find_lines(label);
    return label;
}

// --- Letters ---------------------------------------------------------------------------------------------------------

constexpr s32 kMargin = 2;  // around a letter, for its edges

struct Letter {
    s32 width, height;
    std::vector<s32> shades;
};

// Letters are runs of columns with white in them, split by columns without; `index` counts the
// runs from 0. Two letters that touch would count as one.
Letter cut_letter(const Label& label, Rows rows, u32 index) {
    const auto white_in = [&](s32 column) {
        for (s32 row = rows.first; row <= rows.last; ++row)
            if (is_white(label.at(row, column))) return true;
        return false;
    };
    s32 first = kBoxLeft + 1, end = first;
    for (u32 i = 0;; ++i) {
        for (first = end; first < kBoxRight && !white_in(first);) ++first;
        if (first == kBoxRight) throw Fail("a label lacks a letter");
        for (end = first; end < kBoxRight && white_in(end);) ++end;
        if (i == index) break;
    }
    // The run holds white somewhere in these rows, so both trimming loops below come to an end.
    const auto white_at = [&](s32 row) {
        for (s32 column = first; column < end; ++column)
            if (is_white(label.at(row, column))) return true;
        return false;
    };
    while (!white_at(rows.first)) ++rows.first;
    while (!white_at(rows.last)) --rows.last;

    Letter letter{end - first + 2 * kMargin, rows.height() + 2 * kMargin, {}};
    // Runs lie in columns 6 to 137 and text in rows 6 to 41, so a margin of 2 stays within the
    // label and needs no test. A wider kMargin might not.
    for (s32 row = rows.first - kMargin; row <= rows.last + kMargin; ++row)
        for (s32 column = first - kMargin; column < end + kMargin; ++column) {
            const u16 colour = label.at(row, column);
            const bool belongs = colour && (colour & 0x7FFF) != label.box;
            letter.shades.push_back(belongs ? label.shade(colour) : kNothing);
        }
    return letter;
}

// Where the game's labels show a letter: the label, its line, and which one in the line.
struct LetterPlace {
    char letter;
    u8 label, line, index;
};
// `label` is the place in `letters_from`. draw_letter takes entry 1, the 'O', as its model, so a
// change of order changes the edges of drawn letters.
constexpr LetterPlace kLetters[] = {{'F', 1, 0, 0}, {'O', 1, 1, 1}, {'S', 1, 1, 3}, {'E', 1, 0, 5},
                                    {'T', 1, 0, 3}, {'I', 1, 0, 4}, {'L', 1, 1, 0}, {'U', 0, 1, 5},
                                    {'R', 0, 1, 4}, {'A', 0, 1, 1}, {'N', 0, 1, 2}, {'M', 0, 1, 6},
                                    {'P', 0, 0, 3}, {'D', 2, 1, 0}, {'G', 2, 1, 2}, {'H', 2, 0, 0}};

using Labels = std::array<Label, 3>;

Letter cut_letter(const Labels& labels, const LetterPlace& place) {
    const Label& label = labels[place.label];
    return cut_letter(label, label.lines[place.line], place.index);
}

// Our own letters get the edges of the game's: as wide, and on the average as dark.
Letter draw_letter(const Labels& labels, char sign, s32 height) {
    // Drawn at four times the size, to be scaled down by `draw`. kEdge is 96 parts, or 6 fine
    // pixels: an edge of one and a half pixels on the label.
    constexpr s32 kFiner = 4, kEdge = 3 * kFacePixel * kFiner / 2;
    const Letter model = cut_letter(labels, kLetters[1]);
    s32 edge = 0, edges = 0;
    for (const s32 shade : model.shades)
        if (shade != kNothing && shade != kWhiteShade) edge += shade, ++edges;

    // The margins come off the height before scaling and return as `margin`: a height of 20 gives
    // 16 * 4 + 2 * 8 = 80 rows, exactly four times 20.
    const FaceLetter drawn = face_draw(sign, (height - 2 * kMargin) * kFiner, kMargin * kFiner);
    Letter letter{drawn.width, drawn.height, {}};
    for (const s32 outside : drawn.outside)
        letter.shades.push_back(outside <= 0 ? kWhiteShade : outside <= kEdge && edges ? edge / edges : kNothing);
    return letter;
}

Letter find_letter(const Labels& labels, char sign, s32 height) {
    // A blank has no pixels to draw, just proportions: it becomes a third as wide as the line is
    // high.
    if (sign == ' ') return {1, 3, {kNothing, kNothing, kNothing}};
    const auto place = std::ranges::find(kLetters, sign, &LetterPlace::letter);
    return place != std::end(kLetters) ? cut_letter(labels, *place) : draw_letter(labels, sign, height);
}

// --- Lettering -------------------------------------------------------------------------------------------------------

struct Cell {  // a pixel of the new label
    s64 shade = 0, weight = 0;

    // Puts a shade over the cell, both partly covering. A shade of 512 at coverage 128 over a full
    // box cell of 256 gives weight 256 and shade 384. `coverage` must be above 0, or an empty cell
    // would divide by zero. Rounding `left / 256` down can push the quotient too high, hence the
    // limit.
    void cover(s64 over, s64 coverage) {
        const s64 left = (256 - coverage) * weight, sum = left / 256 + coverage;
        shade = std::min<s64>(kWhiteShade, (over * coverage * 256 + left * shade) / (sum * 256));
        weight = sum;
    }
};
using Cells = std::array<std::array<Cell, kLabelWidth>, kLabelHeight>;

void empty_box(const Label& label, Cells& cells) {
    for (s32 row = 0; row < kLabelHeight; ++row)
        for (s32 column = 0; column < kLabelWidth; ++column) {
            const u16 colour = label.at(row, column);
            if (!colour) continue;
            // The whole inside becomes plain box, which wipes out the old text; the frame keeps
            // its shades and transparent cells keep weight 0.
            const bool inside = column >= kBoxLeft && column <= kBoxRight && row >= kBoxTop && row <= kBoxBottom;
            cells[row][column] = {inside ? kBoxShade : is_white(colour) ? kWhiteShade : label.shade(colour), 256};
        }
}

struct SetLetter {
    Letter letter;
    s32 width;  // as it is drawn
};

void draw(const SetLetter& set, s32 left, s32 top, s32 height, Cells& cells) {
    const Letter& letter = set.letter;
    for (s32 row = 0; row < height; ++row)
        for (s32 column = 0; column < set.width; ++column) {
            constexpr s32 kSamples = 4;  // in each direction
            s64 sum = 0, hits = 0;
            for (s32 j = 0; j < kSamples; ++j)
                for (s32 i = 0; i < kSamples; ++i) {
                    // Samples sit at 1, 3, 5 and 7 eighths of the new pixel and are carried back
                    // into the letter. This serves shrinking and stretching alike.
                    const s32 x = (8 * column + 1 + 2 * i) * letter.width / (8 * set.width);
                    const s32 y = (8 * row + 1 + 2 * j) * letter.height / (8 * height);
                    const s32 shade = letter.shades[y * letter.width + x];
                    if (shade != kNothing) sum += shade, ++hits;
                }
            const s32 x = left + column, y = top + row;
            // The shade is the mean of the samples that hit, and their number is the coverage: 16
            // hits make 256, a full pixel.
            if (hits && x >= 0 && x < kLabelWidth && y >= 0 && y < kLabelHeight)
                cells[y][x].cover(sum / hits, 16 * hits);
        }
}

// Neighbours share a column.
s32 span(const std::vector<SetLetter>& line) {
    // Widths 10 and 12 give 9 + 11 - 1 = 19, two less than the 21 columns they are drawn over. An
    // empty line gives -1.
    s32 width = -1;
    for (const SetLetter& letter : line) width += letter.width - 1;
    return width;
}

void letter_line(const Labels& labels, const std::string& text, s32 top, s32 height, Cells& cells) {
    // kMost is 134 columns. Letters drop off the end until the span is at most 223, which five
    // thirds of 134 allow.
    constexpr s32 kMost = kBoxRight - kBoxLeft + 1, kNarrowest = 5;  // letters stay readable at three fifths
    std::vector<SetLetter> line;
    for (const char sign : text) {
        Letter letter = find_letter(labels, sign, height);
        const s32 width = std::max<s32>(1, s32(builder_div_round(height * letter.width, letter.height)));
        line.push_back({std::move(letter), width});
    }
    while (3 * span(line) > kNarrowest * kMost) line.pop_back();  // half a name is better than another map's
    // What shrinks is the step from letter to letter, one less than the width: at a span of 201, a
    // width of 13 becomes 12 * 134 / 201 + 1 = 9.
    if (const s32 width = span(line); width > kMost)
        for (SetLetter& letter : line) letter.width = std::max(1, (letter.width - 1) * kMost / width) + 1;

    s32 left = s32(builder_floor_div(kLabelWidth - span(line), 2));
    for (const SetLetter& letter : line) {
        draw(letter, left, top, height, cells);
        left += letter.width - 1;
    }
}

// --- The sprite ------------------------------------------------------------------------------------------------------

constexpr s32 kShades = 14;  // steps from black to white; index 0 is transparent

u16 colour_of(s32 shade) {
    // The box's colour and what it lacks to 248 in each channel. Shade 384 gives 24 + 112 = 136,
    // or 17 of 31, in the first channel.
    constexpr s32 kBox[] = {24, 96, 184}, kToWhite[] = {224, 152, 64};
    u16 colour = 0;
    for (u32 i = 0; i < 3; ++i) {
        const s32 dark = std::min(shade, kBoxShade), bright = shade - dark;
        colour |= (kBox[i] * dark / kBoxShade + kToWhite[i] * bright / kBoxShade) / 8 << 5 * i;
    }
    return std::max<u16>(colour, 1);  // 0 would be transparent
}

LabelPicture to_sprite(const Cells& cells) {
    LabelPicture label{};
    // Entries 1 to 15. As kShades is even, the box's shade 256 falls exactly on a step, i = 7.
    for (s32 i = 0; i <= kShades; ++i) label.palette[1 + i] = colour_of(kWhiteShade * i / kShades);
    for (s32 row = 0; row < kLabelHeight; ++row)
        for (s32 column = 0; column < kLabelWidth; ++column) {
            const Cell& cell = cells[row][column];
            // Less than half covered is transparent. The shade is rounded to the nearest step;
            // above 512 the index would pass 15 and spill into the next pixel's bits.
            const s64 index = cell.weight >= 128 ? 1 + (kShades * cell.shade + kBoxShade) / kWhiteShade : 0;
            label.rows[row][column / 4] |= index << column % 4 * 4;
        }
    return label;
}

}  // namespace

bool builder_letter_label(const VramPixels& vram, const std::array<LabelRef, 3>& letters_from, const NameLines& lines,
                          LabelPicture& label, std::string& error) {
    return attempt("level_label", error, [&] {
        const Labels labels{read_label(vram, letters_from[0]), read_label(vram, letters_from[1]),
                            read_label(vram, letters_from[2])};
        const Label& model = labels[1];
        Cells cells{};
        empty_box(model, cells);
        if (lines[0].empty()) throw Fail("the name has no letters");
        const auto [upper, lower] = model.lines;
        const s32 height = upper.height() + 2 * kMargin;
        if (lines[1].empty()) {
            // One line is centred on the rows that two would fill. The 5 is 1 for the inclusive
            // last row and 4 for the margins that `height` includes.
            letter_line(labels, lines[0], (upper.first + lower.last + 5 - height) / 2 - kMargin, height, cells);
        } else {
            letter_line(labels, lines[0], upper.first - kMargin, height, cells);
            letter_line(labels, lines[1], lower.first - kMargin, lower.height() + 2 * kMargin, cells);
        }
        // Assigned last, so a failure before this leaves the caller's label as it was.
        label = to_sprite(cells);
    });
}
