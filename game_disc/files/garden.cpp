#include "game_disc/files/garden.h"

#include "game_disc/files/portrait.h"

namespace {

u32 shade(u32 colour, double light) {  // 1: as it is
    return light < 1 ? mix(0x140C10, colour, int(256 * std::max(light, 0.0)), 256)
                     : mix(colour, 0xFFF4D0, int(256 * std::min(light - 1, 1.0)), 256);
}

int grain_of_wood(double x, double y, int seed) { return cloud(int(x * 2), int(y / 3), 8, 256, seed); }

}  // namespace

void paint_peg(Canvas& canvas, double x, double y, double height, u32 coat, const FigureLook& look) {
    paint_shadow(canvas, x, y, height);
    paint_peg_in_the_air(canvas, x, y, height, coat, look);
}

void paint_shadow(Canvas& canvas, double x, double y, double height) {
    canvas.paint(oval(x + height * 0.09, y, height * 0.27, height * 0.04), 0x1A1210);
}

void paint_peg_in_the_air(Canvas& canvas, double x, double y, double height, u32 coat, const FigureLook& look) {
    constexpr double kTall = 460;  // of its units
    Picture picture = figure_picture(look);
    picture.palettes = {figure_colours(look, coat)};
    paint_portrait(canvas, figure_model("PEG", look), picture, {x, y, 100 * height / kTall});
}

void paint_lantern(Canvas& canvas, double x, double y, double size) {
    canvas.paint(box(x - size * 0.03, y - size * 1.3, x + size * 0.03, y - size * 0.8), 0x2A1A14);
    canvas.paint(oval(x, y, size * 0.72, size * 0.8), [=](double px, double py) {
        const double across = (px - x) / size, down = (py - y) / size, middle = across * across + down * down;
        const int rib = int((down + 2) * 7) % 2;
        return mix(0xFFF2A8, 0xE0601C, int(1000 * middle) + 60 * rib, 800);
    });
    for (const double cap : {-0.8, 0.74})
        canvas.paint(box(x - size * 0.34, y + cap * size, x + size * 0.34, y + (cap + 0.14) * size), 0x4A2818);
}

void paint_block(Canvas& canvas, double x, double y, double size, u32 clay) {
    const double across = size * 0.86, half = size / 2;
    const auto face = [&](std::initializer_list<Spot> corners, double light) {
        canvas.paint(convex(corners), [=](double px, double py) {
            return shade(clay, light + cloud(int(px * 3), int(py * 3), 8, 64, 5) / 1600.0);
        });
    };
    face({{x - across, y - half - size}, {x, y - size}, {x, y}, {x - across, y - half}}, 0.82);
    face({{x, y - size}, {x + across, y - half - size}, {x + across, y - half}, {x, y}}, 0.55);
    face({{x, y - 2 * size}, {x + across, y - half - size}, {x, y - size}, {x - across, y - half - size}}, 1.06);
}

void paint_popgun(Canvas& canvas, double x, double y, double length) {
    const double half = length / 2, thick = length * 0.11;
    const auto tube = [&](double from, double to, double radius, u32 colour) {
        canvas.paint(box(x + from, y - radius, x + to, y + radius, radius * 0.4),
                     [=](double, double py) { return shade(colour, 1.1 - 0.5 * ((py - y) / radius + 0.4)); });
    };
    tube(-half, -half * 0.4, thick * 0.6, 0x8A5A34);
    tube(-half * 0.5, half * 0.75, thick, 0xD09858);
    tube(-half * 0.2, half * 0.0, thick * 1.1, 0xC04030);
    tube(half * 0.7, half, thick * 0.8, 0xF0D8A8);  // the cork
    canvas.paint(convex({{x - half * 0.3, y + thick},
                         {x - half * 0.05, y + thick},
                         {x - half * 0.2, y + thick * 3},
                         {x - half * 0.42, y + thick * 3}}),
                 0x8A5A34);
}

void paint_board(Canvas& canvas, const Shape& board, u32 dark, u32 light) {
    canvas.paint(board, [&](double x, double y) {
        const double edge = -board.beyond(x, y);
        const int grain = cloud(int(x), int(y * 5), 32, 256, 7) + cloud(int(x * 2), int(y * 9), 16, 256, 8) / 2;
        const u32 wood = mix(dark, light, grain, 380);
        if (edge > 2.5) return wood;
        const bool is_lit = std::min(x - board.left, y - board.top) < std::min(board.right - x, board.bottom - y);
        return shade(wood, is_lit ? 1.25 : 0.55);
    });
}

static double string_at(const Canvas& canvas, double x) {
    const double from_middle = 2 * x * canvas.columns / canvas.width - 1;
    return canvas.height * 0.40 - 70 * from_middle * from_middle + 40;
}
Spot garden_lantern(const Canvas& canvas, int number) {
    const double x = canvas.width / canvas.columns * (number + 0.5) / kHungLanterns;
    return {x, string_at(canvas, x) + 20};
}
Spot garden_window(const Canvas& canvas) { return {canvas.width / canvas.columns * 0.13, canvas.height * 0.385}; }
void paint_window(Canvas& canvas, Spot middle, u32 colour) {
    const auto pane = [&](double x, double y) {
        canvas.paint(box(middle.x + x - 3.5, middle.y + y - 4.5, middle.x + x + 3.5, middle.y + y + 4.5), colour);
    };
    for (const double x : {-4.0, 4.0}) pane(x, -5), pane(x, 5);
}

void paint_garden(Canvas& canvas) {
    const double width = canvas.width / canvas.columns, height = canvas.height, edge = height * 0.66;
    // The night: sky, stars, moon, hedges
    canvas.paint(box(-2, -2, width + 2, height + 2), [&](double x, double y) {
        const u32 sky = mix(0x0C1234, 0x6A3A5C, int(y), int(edge));
        const int star = grain(int(x) / 2, int(y) / 2, 9) * 256 + grain(int(x) / 2, int(y) / 2, 10);
        return star > 65440 && y < edge * 0.7 ? mix(sky, 0xFFFFFF, 200 - int(y) / 2, 256) : sky;
    });
    canvas.light(width * 0.93, height * 0.17, 150, 0x605890);
    canvas.paint(circle(width * 0.93, height * 0.17, 30),
                 [&](double x, double y) { return mix(0xFFF6D8, 0xC8BCA8, cloud(int(x), int(y), 16, 256, 3), 400); });
    const Spot house = garden_window(canvas);
    canvas.paint(box(house.x - 30, house.y - 22, house.x + 44, edge), 0x151935);
    canvas.paint(box(house.x + 24, house.y - 50, house.x + 32, house.y - 20), 0x151935);
    canvas.paint(convex({{house.x + 7, house.y - 58}, {house.x + 54, house.y - 18}, {house.x - 40, house.y - 18}}),
                 0x10142C);
    for (const double x : {0, 24}) paint_window(canvas, {house.x + x, house.y}, 0x2C3460);
    for (int row = 0; row < 2; ++row) {
        const double top = edge - 96 + 34 * row;
        const u32 leaves = row ? 0x14202A : 0x202844;
        canvas.paint(Shape{0, top - 60, width, height,
                           [=](double x, double y) {
                               const int hill = cloud(int(x), 64 * row, 64, 1024, 11 + row) / 5 +
                                                cloud(int(x), 0, 16, 1024, 13 + row) / 12;
                               return top + 20 - hill - y;
                           }},
                     leaves);
    }
    // The table: planks run toward the viewer
    canvas.paint(box(-2, edge, width + 2, height + 2), [&](double x, double y) {
        const double depth = (y - edge + 60) / 60;
        const double along = (x - width / 2) / depth + 2000;
        const int plank = int(along) / 40, gap = int(along) % 40;
        const int wood = 90 + grain(plank, 3, 4) / 3 + grain_of_wood(along, 900 / depth, plank) / 3;
        const u32 colour = mix(0x2C1A1C, 0x9A6238, wood, 256);
        return gap == 0 ? shade(colour, 0.5) : colour;
    });
    canvas.paint(box(-2, edge - 3, width + 2, edge), 0xB07848);

    for (const double x : {0.2, 0.5, 0.8}) canvas.light(width * x, edge + 60, 190, 0x70380C, 200);

    // A house of clay on the left, a tower on the right
    const auto block = [&](double x, double y, u32 clay) { paint_block(canvas, x, y, 30, clay); };
    for (const auto& [x, y] : {std::pair(0.20, 0.0), {0.16, 0.03}, {0.24, 0.03}, {0.20, 0.06}})
        block(width * x, edge + height * (0.02 + y), 0xC87848);
    for (const auto& [x, y] : {std::pair(0.20, -0.06), {0.16, -0.03}, {0.24, -0.03}})
        block(width * x, edge + height * (0.02 + y), 0xB8683C);
    for (int storey = 0; storey < 4; ++storey)
        block(width * 0.83, edge + height * 0.06 - 30 * storey, storey % 2 ? 0x8898B8 : 0xC87848);

    // Lanterns on a string
    for (double x = 0; x < width; x += 1 / canvas.columns)
        canvas.paint(box(x, string_at(canvas, x), x + 1, string_at(canvas, x) + 1.4), 0x1A1218);
    for (int i = 0; i < kHungLanterns; ++i) {
        const auto [x, y] = garden_lantern(canvas, i);
        canvas.light(x, y, 90, 0x6A3414, 180);
        paint_lantern(canvas, x, y, kLanternSize);
    }
}

void paint_people(Canvas& canvas) {
    const double width = canvas.width / canvas.columns, height = canvas.height;
    for (const auto& [x, y, size, coat, look] : kPeople) paint_peg(canvas, width * x, height * y, size, coat, *look);
    paint_popgun(canvas, width * kHeldPopgun.x, height * kHeldPopgun.y, kHeldPopgun.length);
}

void write_title(Canvas& canvas) { canvas.write_centred(kTitle, kTitlePen, canvas.width / 2, 36, 0xFFF4C8, 0xE89030); }
void write_subtitle(Canvas& canvas, std::size_t letters) {
    const double x = (canvas.width - canvas.text_width(kSubtitle, kSubtitlePen)) / 2;
    canvas.write(kSubtitle.substr(0, letters), kSubtitlePen, x, 146, 0xFFF4DC, 0xE8C89C);
}
