// Paintings in full colour, from a few soft-edged shapes. Small ones become pictures with 16 colours, large ones fill
// the screen. Lengths are in rows of pixels, so that a circle is round wherever its picture is shown.
//
//     Canvas canvas(96, 48);
//     canvas.paint(circle(24, 24, 20), [](double x, double) { return mix(0xFFE080, 0xC04020, int(x), 48); });
//     canvas.write("HELLO", {.height = 12, .stroke = 2}, 24, 18, 0xFFF0D0);
#pragma once
#include "game_disc/files/lettering.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"

#include <concepts>
#include <functional>
#include <initializer_list>

struct Shape {
    double left, top, right, bottom;                   // nothing of it is outside
    std::function<double(double x, double y)> beyond;  // how far a point is from its edge, below 0 inside
};
Shape circle(double x, double y, double radius);
Shape oval(double x, double y, double half_width, double half_height);
Shape box(double left, double top, double right, double bottom, double round = 0);
struct Spot {
    double x, y;
};
Shape convex(std::initializer_list<Spot> corners);  // clockwise

// How something that was painted elsewhere is laid down: it turns and stretches around its foot.
struct Placing {
    Spot foot;
    double right = 0, up = 0;  // from where it was
    double turn = 0;           // clockwise, 1 is a full one
    double wide = 1, high = 1;
};

class Canvas {
public:
    const int width, height;
    const double columns;  // a row

    Canvas(int w, int h, double columns_a_row = 2)
        : width(w), height(h), columns(columns_a_row), colours_(std::size_t(w * h)), cover_(std::size_t(w * h)) {}

    template <std::invocable<double, double> Colour>  // u32 colour = rule(x, y)
    void paint(const Shape& shape, const Colour& rule) {
        for_each(shape, [&](std::size_t at, double x, double y) {
            const int part = std::clamp(int(256 * (0.5 - shape.beyond(x, y))), 0, 256);
            if (part) lay(at, rule(x, y), part);
        });
    }
    void paint(const Shape& shape, u32 colour) {
        paint(shape, [=](double, double) { return colour; });
    }
    // Shines on what is there.
    void light(double x, double y, double radius, u32 colour, int strength = 256);
    void darken(int part);  // of 256 stay, the rest is night

    void copy(const Canvas&, int column, int row);
    void lay(int column, int row, u32 colour, int part) {  // of 256
        lay(std::size_t(row * width + column), colour, part);
    }
    void lay(const Canvas&, const Shape& part, const Placing&);

    // Text from its upper left corner, or around x. With an edge it can be read on anything.
    double text_width(std::string_view, LetterPen) const;
    void write(std::string_view, LetterPen, double x, double y, u32 top, u32 bottom, u32 edge = 0x24140C);
    void write_centred(std::string_view text, const LetterPen& pen, double x, double y, u32 top, u32 bottom) {
        write(text, pen, x - text_width(text, pen) / 2, y, top, bottom);
    }

    u32 colour(int column, int row) const { return colours_[std::size_t(row * width + column)]; }
    Picture picture() const;                            // with the 15 colours that suit it best
    Picture picture(std::vector<u32> colours) const;    // with these, of which the first is none
    std::vector<u8> tim16(int x = 0, int y = 0) const;  // for the screen itself, all of it covered

private:
    std::vector<u32> colours_;
    std::vector<u8> cover_;

    void lay(std::size_t at, u32 colour, int part) {
        colours_[at] = cover_[at] ? mix(colours_[at], colour, part, 256) : colour;
        cover_[at] = u8(std::max<int>(cover_[at], part * 255 / 256));
    }
    template <class Use>
    void for_each(const Shape& shape, const Use& use) {
        const int first = std::max(int((shape.left - 1) * columns), 0), top = std::max(int(shape.top) - 1, 0);
        const int end = std::min(int((shape.right + 1) * columns) + 1, width);
        for (int row = top; row < std::min(int(shape.bottom) + 2, height); ++row)
            for (int column = first; column < end; ++column)
                use(std::size_t(row * width + column), (column + 0.5) / columns, row + 0.5);
    }
};
