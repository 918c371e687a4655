#include "game_disc/files/buttons.h"

#include "game_disc/files/lettering.h"

#include <algorithm>

void draw_button(Picture& picture, int left, int top, int width, int height, std::string_view sign, int first_colour) {
    enum Colour { kKey, kEdge, kFirstSign, kWord = kFirstSign + 3 };
    const bool is_word = sign.size() > 1;
    const double columns = double(width) / height;
    const double word_columns = sign.size() > 2 ? 1.3 : 2;  // long ones are narrow
    const LetterPen pen = is_word
                              ? LetterPen{.height = std::min(height - 4, 8), .stroke = 1, .columns_a_row = word_columns}
                              : LetterPen{.height = height * 2 / 3, .stroke = height / 10.0, .columns_a_row = columns};
    const Mask letters = lettering(sign, pen);
    const int x = (width - letters.width) / 2, y = (height - pen.height) / 2;
    const int colour = first_colour + (is_word ? int(kWord) : kFirstSign + sign[0] - kCrossSign);
    const int round = is_word ? height : width;  // the key's ends
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column) {
            const int across = std::max({round - 1 - 2 * column, 2 * column - (2 * width - round - 1), 0});
            const int down = 2 * row - height + 1;
            if (across * across * height * height + down * down * round * round > round * round * height * height)
                continue;
            const bool is_edge = row < 2 && !is_word;
            picture.at(left + column, top + row) = u8(letters.get(column - x, row - y) > 100 ? colour
                                                      : is_edge                              ? first_colour + kEdge
                                                                                             : first_colour + kKey);
        }
}
