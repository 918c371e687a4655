/*
 * Turns a design text into a grid of legend signs, and that grid into the heights of the ground.
 * builder_read_design decodes the text, splits it into lines, finds the marker line, collects the
 * rows below it and checks them against the legend, so that sign_at_cell can look up the squares
 * of the finished map without a test for null. builder_heights then gives each corner the height
 * of the highest land that touches it. Row 0 of the grid is the south edge, and a smaller height
 * means higher ground.
 */
#include "levels/builder/design.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace {

// kLegend copies these lists when the program starts. Objects of one source file are initialised
// in the order they are written, so the lists have to stand above it.
const std::vector<CellKind> kFlowers{{2, 25}, {2, 15}, {2, 6}}, kPlateau{{13, 111}}, kSand{{13, 105}}, kFord{{12, 32}};

const LegendSign kLegend[] = {
    {'.', Land::ground},
    {'B', Land::ground},
    {'g', Land::ground},
    {'y', Land::ground},
    {'z', Land::ground},
    {'f', Land::ground, "", kFlowers},
    {'s', Land::ground, "", kSand},
    {'p', Land::ground, "pine"},
    {'r', Land::ground, "rock"},
    {'t', Land::ground, "fruit"},
    {'1', Land::meadow},
    {'F', Land::meadow, "", kFlowers},
    {'S', Land::meadow, "", kSand},
    {'P', Land::meadow, "pine"},
    {'R', Land::meadow, "rock"},
    {'T', Land::meadow, "fruit"},
    {'2', Land::plateau, "", kPlateau},
    {'x', Land::plateau, "", kPlateau},
    {'k', Land::plateau, "rock", kPlateau},
    {'#', Land::rock},
    {'o', Land::rock},
    {'~', Land::water},
    {'=', Land::water},
    {'m', Land::ford, "", kFord},
    {'n', Land::ford, "", kFord},
    {'Y', Land::ford, "", kFord},
    {'Z', Land::ford, "", kFord},
};

// The text ends at its zero byte. That byte also fails the test for a following byte, so a text
// cut off within a character is not read past its end. C3 A9 has one byte more and gives 3 << 6 |
// 0x29 = 0xE9.
std::u32string decode_utf8(const char* text) {
    const auto* at = reinterpret_cast<const u8*>(text);
    std::u32string out;
    while (const u32 lead = *at++) {
        const u32 more = lead < 0x80 ? 0 : lead < 0xC0 ? 4 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : 4;
        if (more == 4) throw Fail("the design is not UTF-8");
        u32 code = more ? lead & (0x3F >> more) : lead;
        for (u32 i = 0; i < more; ++i, ++at) {
            if (*at >> 6 != 2) throw Fail("the design is not UTF-8");
            code = code << 6 | (*at & 0x3F);
        }
        // Refuses characters written with more bytes than they need, values above 0x10FFFF and the
        // surrogates D800 to DFFF, which give 0x1B when shifted.
        constexpr u32 kLeast[] = {0, 0x80, 0x800, 0x10000};
        if (code < kLeast[more] || code > 0x10FFFF || code >> 11 == 0x1B) throw Fail("the design is not UTF-8");
        out += char32_t(code);
    }
    return out;
}

bool is_line_break(char32_t code) {
    return (code >= 10 && code <= 13) || (code >= 28 && code <= 30) || code == 0x85 || code == 0x2028 || code == 0x2029;
}

bool is_space(char32_t code) {
    return (code >= 9 && code <= 13) || (code >= 28 && code <= 32) || code == 0x85 || code == 0xA0 || code == 0x1680 ||
           (code >= 0x2000 && code <= 0x200A) || code == 0x2028 || code == 0x2029 || code == 0x202F || code == 0x205F ||
           code == 0x3000;
}

std::vector<std::u32string> decode_lines(const char* text) {
    // There is one line from the start, as a break opens the next. The "\n" of "\r\n" opens none:
    // "a\r\n\nb" gives "a", an empty line and "b".
    std::vector<std::u32string> lines(1);
    char32_t before = 0;
    for (const char32_t code : decode_utf8(text)) {
        if (!is_line_break(code)) lines.back() += code;
        else if (code != '\n' || before != '\r') lines.emplace_back();
        before = code;
    }
    return lines;
}

// Collects each unknown sign once, in the order of the codes, so that one message names them all.
void check_signs(const std::vector<std::u32string>& rows) {
    std::set<char32_t> unknown;
    for (const std::u32string& row : rows)
        for (const char32_t sign : row)
            if (!builder_legend(sign)) unknown.insert(sign);
    if (unknown.empty()) return;
    std::string message = "unknown characters";
    for (const u32 sign : unknown) {
        char name[16];
        std::snprintf(name, sizeof name, sign > 32 && sign < 127 ? " '%c'" : " U+%04X", sign);
        message += name;
    }
    throw Fail(message);
}

// The rows of the text come from the north, those of the map from the south.
DesignMap whole_map(const std::vector<std::u32string>& rows) {
    DesignMap map;
    for (s32 row = 0; row < kDesignSide; ++row)
        for (s32 column = 0; column < kDesignSide; ++column)
            map.at(kDesignSide - 1 - row, column) = char(rows[row][column]);
    return map;
}

DesignMap turned_quarter(const std::vector<std::u32string>& rows) {
    constexpr s32 kLast = kDesignSide - 1, kHalf = kDesignSide / 2;
    DesignMap map;
    for (s32 i = 0; i < kHalf; ++i)
        for (s32 j = 0; j < kHalf; ++j) {
            // Square (0, 0) of the quarter goes to row 31, column 16. Each turn takes (row,
            // column) to (31 - column, row), here (15, 31), (0, 15) and (16, 0).
            s32 row = kLast - i, column = kHalf + j;
            for (int turn = 0; turn < 4; ++turn) {
                map.at(row, column) = char(rows[i][j]);
                std::swap(row, column);
                row = kLast - row;
            }
        }
    return map;
}

}  // namespace

static s32 land_height(Land land) {
    // In the order of Land, which is the index. Ground at 256 and meadow at -256 lie one step of
    // 512 apart.
    constexpr s32 kHeights[] = {256, -256, -768, -1280, 512, 512};
    return kHeights[u32(land)];
}

const LegendSign* builder_legend(u32 sign) {
    const auto found = std::find_if(std::begin(kLegend), std::end(kLegend),
                                    [&](const LegendSign& known) { return u32(known.sign) == sign; });
    return found == std::end(kLegend) ? nullptr : found;
}

DesignMap builder_read_design(const char* design) {
    if (!design) throw Fail("no design");
    const std::vector<std::u32string> lines = decode_lines(design);
    // The marker must be the whole line, without spaces around it. The first one counts.
    const auto marker = std::find_if(lines.begin(), lines.end(),
                                     [](const std::u32string& line) { return line == U"quarter:" || line == U"map:"; });
    if (marker == lines.end()) throw Fail("the design has no line \"quarter:\" or \"map:\"");
    const bool quarter = *marker == U"quarter:";
    const std::size_t side = quarter ? kDesignSide / 2 : kDesignSide;

    std::vector<std::u32string> rows;
    // Blank lines are skipped, and reading stops at the last row needed, so remarks may also
    // follow the map. A space at the end of a row counts as a character and makes the row too
    // long.
    for (auto line = marker + 1; line != lines.end() && rows.size() < side; ++line)
        if (!std::all_of(line->begin(), line->end(), is_space)) rows.push_back(*line);
    const auto fits = [&](const std::u32string& row) { return row.size() == side; };
    if (rows.size() != side || !std::all_of(rows.begin(), rows.end(), fits))
        throw Fail(quarter ? "quarter must be 16 lines of 16 characters" : "map must be 32 lines of 32 characters");
    // Has to come before the rows are cut down to char: U+012E would otherwise pass as '.', whose
    // code is 0x2E.
    check_signs(rows);
    return quarter ? turned_quarter(rows) : whole_map(rows);
}

Heights builder_heights(const DesignMap& map) {
    Heights heights;
    // No land lies lower than water, so the minimum below lets any land raise a corner. Where
    // ground meets meadow, the shared corners get -256 and the slope falls within the ground's
    // cells.
    std::fill(heights.all.begin(), heights.all.end(), land_height(Land::water));
    for_each_cell([&](s32 row, s32 column) {
        const s32 height = land_height(sign_at_cell(map, row, column).land);
        for (const s32 i : {row, row + 1})
            for (const s32 j : {column, column + 1}) heights.at(i, j) = std::min(heights.at(i, j), height);
    });
    return heights;
}
