/*
 * Turns a short path string for each icon into figures made of cubic curves, which a drawing
 * backend can use without knowing the notation. All strings are parsed at the first request into a
 * table indexed by the icon's value; later requests only return a reference into it. The reader
 * goes through a string from left to right, remembers the point it has reached and adds to the
 * latest figure, so a figure has to be started before anything is drawn in it. Circles and rounded
 * rectangles come down to the same curves and lines.
 */
#include "launcher/widgets/icons.h"

#include <array>
#include <charconv>
#include <string_view>
#include <utility>

// M moves, L draws a line, C a curve with two control points, Z closes; O is a circle (centre, radius), R a rectangle
// (corner, size, radius of its corners). F at the start: filled, without lines.
static std::string_view path_of(Icon icon) {
    switch (icon) {
        case Icon::check: return "M5 12.5 L10 17.5 L19.5 7";
        case Icon::chevron_down: return "M5.5 9 L12 15.5 L18.5 9";
        case Icon::chevron_up: return "M5.5 15 L12 8.5 L18.5 15";
        case Icon::close: return "M5 5 L19 19 M19 5 L5 19";
        case Icon::controller:
            return "M7.5 6.5 L16.5 6.5 C19.5 6.5 20.9 9.3 21.5 13 C22.1 16.5 21.5 18.5 19.6 18.5 C17.6 18.5 17 15.5 15 "
                   "15.5 "
                   "L9 15.5 C7 15.5 6.4 18.5 4.4 18.5 C2.5 18.5 1.9 16.5 2.5 13 C3.1 9.3 4.5 6.5 7.5 6.5 Z "
                   "M8 9.3 L8 12.7 M6.3 11 L9.7 11 O14.8 12.2 0.4 O17.2 9.8 0.4";
        case Icon::disc: return "O12 12 9 O12 12 2.6";
        case Icon::document:
            return "M7 3 L14 3 L19 8 L19 19 C19 20.1 18.1 21 17 21 L7 21 C5.9 21 5 20.1 5 19 L5 5 C5 3.9 5.9 3 7 3 Z "
                   "M14 3 L14 8 L19 8 M8.5 12.5 L15.5 12.5 M8.5 16.5 L13.5 16.5";
        case Icon::download: return "M12 3.5 L12 15.5 M6.8 10.5 L12 15.7 L17.2 10.5 M5 20 L19 20";
        case Icon::folder:
            return "M3 7 C3 5.9 3.9 5 5 5 L9 5 L11.5 7.5 L19 7.5 C20.1 7.5 21 8.4 21 9.5 L21 17 C21 18.1 20.1 19 19 19 "
                   "L5 19 C3.9 19 3 18.1 3 17 Z";
        // The last line is only 0.1 long: drawn with round ends, it shows as a dot. It needs some
        // length, because line() drops a line that ends where it starts.
        case Icon::info: return "O12 12 9 M12 11 L12 16.5 M12 7.6 L12.1 7.6";
        case Icon::keyboard:
            return "R2 6 20 12.5 2.2 M6 10 L6.1 10 M10 10 L10.1 10 M14 10 L14.1 10 M18 10 L18.1 10 M8 14.5 L16 14.5";
        case Icon::minimise: return "M5 12 L19 12";
        case Icon::pencil:
            return "M4 20 L5.2 15 L15.9 4.3 C16.9 3.3 18.6 3.3 19.7 4.3 C20.7 5.4 20.7 7.1 19.7 8.1 L9 18.8 Z M14 6.2 "
                   "L17.8 10";
        case Icon::play:
            return "F M6.5 5 C6.5 3.7 7.9 2.9 9 3.6 L19.9 10.6 C20.9 11.3 20.9 12.7 19.9 13.4 L9 20.4 C7.9 21.1 6.5 "
                   "20.3 6.5 19 Z";
        case Icon::refresh:
            return "M20 12 C20 16.4 16.4 20 12 20 C7.6 20 4 16.4 4 12 C4 7.6 7.6 4 12 4 C15 4 17.6 5.6 19 8 "
                   "M19.3 3.5 L19.3 8.2 L14.6 8.2";
        case Icon::save:
            return "M5 3.5 L16 3.5 L20.5 8 L20.5 18.5 C20.5 19.6 19.6 20.5 18.5 20.5 L5.5 20.5 C4.4 20.5 3.5 19.6 3.5 "
                   "18.5 "
                   "L3.5 5 C3.5 4.2 4.2 3.5 5 3.5 Z M8 3.5 L8 8 L15 8 L15 3.5 M7 20.5 L7 13.5 L17 13.5 L17 20.5";
        case Icon::settings:
            return "M10.1 5.1 L10.4 2.5 L13.6 2.5 L13.9 5.1 L15.5 5.7 L17.5 4.2 L19.8 6.5 L18.3 8.5 L18.9 10.1 "
                   "L21.5 10.4 L21.5 13.6 L18.9 13.9 L18.3 15.5 L19.8 17.5 L17.5 19.8 L15.5 18.3 L13.9 18.9 L13.6 "
                   "21.5 L10.4 21.5 L10.1 18.9 L8.5 18.3 L6.5 19.8 L4.2 17.5 L5.7 15.5 L5.1 13.9 L2.5 13.6 L2.5 "
                   "10.4 L5.1 10.1 L5.7 8.5 L4.2 6.5 L6.5 4.2 L8.5 5.7 Z O12 12 3";
        // No path: the reader makes a shape without figures of the empty string.
        case Icon::none:
        case Icon::count: break;
    }
    return {};
}

namespace {

class PathReader {
public:
    explicit PathReader(std::string_view path) : rest(path) {}

    IconShape read() {
        while (char command = next_command()) draw(command);
        // The shape is moved out, so a reader is good for one read().
        return std::move(shape);
    }

private:
    char next_command() {
        while (!rest.empty() && rest.front() == ' ') rest.remove_prefix(1);
        if (rest.empty()) return 0;
        const char command = rest.front();
        rest.remove_prefix(1);
        return command;
    }
    float number() {
        while (!rest.empty() && rest.front() == ' ') rest.remove_prefix(1);
        // from_chars() does not skip spaces, hence the loop above. Where no number follows, it
        // leaves the value at 0 and consumes nothing.
        float value = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
        rest.remove_prefix(std::size_t(end - rest.data()));
        return value;
    }
    IconPoint point() {
        const float x = number();
        return {x, number()};
    }

    void start(IconPoint at) {
        shape.figures.push_back({.start = at, .curves = {}});
        here = at;
    }
    void curve(IconPoint control1, IconPoint control2, IconPoint end) {
        shape.figures.back().curves.push_back({control1, control2, end});
        here = end;
    }
    // Both control points lie on the ends, and by the second one icon_geometry() recognises a
    // straight line. A line without length is dropped: in "O12 12 9" the box runs from 3 to 21,
    // each straight side would go from 12 to 12, and only the four curves remain.
    void line(IconPoint end) {
        if (end.x != here.x || end.y != here.y) curve(here, end, end);
    }

    void rounded_rectangle(IconPoint corner, IconPoint size, float radius) {
        // The factor is 1 - 0.5523, the usual one for a quarter circle as a cubic curve. With a
        // radius of 9 the control points lie 4.03 from the corner and 4.97 from the ends of the
        // arc.
        const float bend = radius * 0.4477f;  // how far a quarter of a circle keeps its control points from the corner
        const float x1 = corner.x, y1 = corner.y, x2 = x1 + size.x, y2 = y1 + size.y;
        // Clockwise from the left end of the top side. Each line ends where the next corner's
        // curve begins.
        start({x1 + radius, y1});
        line({x2 - radius, y1});
        curve({x2 - bend, y1}, {x2, y1 + bend}, {x2, y1 + radius});
        line({x2, y2 - radius});
        curve({x2, y2 - bend}, {x2 - bend, y2}, {x2 - radius, y2});
        line({x1 + radius, y2});
        curve({x1 + bend, y2}, {x1, y2 - bend}, {x1, y2 - radius});
        line({x1, y1 + radius});
        curve({x1, y1 + bend}, {x1 + bend, y1}, {x1 + radius, y1});
        shape.figures.back().closed = true;
    }

    void draw(char command) {
        switch (command) {
            case 'F': shape.filled = true; break;
            case 'M': start(point()); break;
            case 'L': line(point()); break;
            case 'C': {
                // Read into variables first: the order in which a call's arguments are evaluated
                // is not fixed, but the numbers must be taken in the order of the string.
                const IconPoint control1 = point(), control2 = point();
                curve(control1, control2, point());
                break;
            }
            // Does not move the point reached back to the start, so the next thing in a string has
            // to start a figure of its own.
            case 'Z': shape.figures.back().closed = true; break;
            case 'O': {
                const IconPoint centre = point();
                const float radius = number();
                // A circle is a square whose corners have a radius of half its side.
                rounded_rectangle({centre.x - radius, centre.y - radius}, {2 * radius, 2 * radius}, radius);
                break;
            }
            case 'R': {
                const IconPoint corner = point(), size = point();
                rounded_rectangle(corner, size, number());
                break;
            }
        }
    }

    std::string_view rest;
    IconShape shape;
    IconPoint here{};
};

}  // namespace

const IconShape& icon_shape(Icon icon) {
    // Built once, at the first call, and never changed, so the references given out stay good. The
    // icon must be below Icon::count, which has no entry.
    static const auto shapes = [] {
        std::array<IconShape, std::size_t(Icon::count)> all;
        for (std::size_t i = 0; i < all.size(); ++i) all[i] = PathReader(path_of(Icon(i))).read();
        return all;
    }();
    return shapes[std::size_t(icon)];
}
