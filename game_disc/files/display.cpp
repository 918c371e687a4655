// What stands on a player's display in a battle: icons beside numbers, the row of the team's members, and banners.
#include "game_disc/files/files.h"
#include "game_disc/files/garden.h"
#include "game_disc/files/sides.h"

namespace {

// --- Icons ------------------------------------------------------------------------------------------------

// Copies a small picture, painted at (0, 0), into a sheet that has its colours.
void paint_at(Canvas& sheet, int x, int y, const std::function<void(Canvas&)>& paint, int width, int height) {
    Canvas icon(width, height);
    paint(icon);
    sheet.copy(icon, x, y);
}

void paint_cork(Canvas& canvas) {
    canvas.paint(box(2, 2, 14, 27, 3), [](double x, double y) {
        return mix(mix(0xF0C890, 0xA06838, int(x * 8), 110), 0x704020, cloud(int(x * 4), int(y * 2), 4, 64, 6), 900);
    });
    canvas.paint(oval(8, 4, 6, 3), 0xFFE4B8);
    canvas.paint(box(2, 10, 14, 13), 0xC84030);
}

// Cells of 32 x 32, and in the uppermost row those of 16 x 16 for what a member of the team does.
Picture icons() {
    constexpr int kCell = 32, kSmall = 16;
    Canvas sheet(128, 128);
    const auto cell = [&](int x, int y, const std::function<void(Canvas&)>& paint) {
        paint_at(sheet, x, y, paint, kCell, kCell);
    };
    const auto lantern = [](Canvas& canvas) { paint_lantern(canvas, 8, 17, 8); };
    const auto block = [](Canvas& canvas) { paint_block(canvas, 8, 27, 8.5, 0xD88850); };
    // Strength and ammunition, whose numbers hide the lower half
    cell(0, 96, [](Canvas& canvas) { paint_peg_in_the_air(canvas, 8, 37, 30, 0xD84030); });
    cell(64, 96, paint_cork);
    for (const auto& [x, y] : {std::pair(64, 64), {96, 64}, {96, 96}, {32, 32}}) cell(x, y, lantern);
    for (const auto& [x, y] : {std::pair(0, 64), {32, 96}, {32, 64}, {0, 32}}) cell(x, y, block);

    // At the wheel, needs help, inside, speaks, shoots, needs corks, at a gun
    constexpr const char* kSigns[] = {"O", "!", "^", "\"", "*", "?", "+"};
    constexpr u32 kColours[] = {0xFFD070, 0xFF6040, 0xFFFFFF, 0xFFFFFF, 0xFFE060, 0xFFA040, 0xFFD070};
    for (int i = 0; i < 7; ++i)
        paint_at(
            sheet, i % 4 * kSmall, i / 4 * kSmall,
            [&](Canvas& canvas) {
                canvas.write_centred(kSigns[i], {.height = 12, .stroke = 2}, 4, 2, kColours[i], kColours[i]);
            },
            kSmall, kSmall);
    return sheet.picture();
}

Shape ring(const Shape& outer, const Shape& inner) {
    return {outer.left, outer.top, outer.right, outer.bottom,
            [=](double x, double y) { return std::max(outer.beyond(x, y), -inner.beyond(x, y)); }};
}

// A member's shape, 42 x 64, that fills with the side's colour. Beside it the ring around one's own.
Picture member() {
    constexpr double kColumns = 1.45;
    Canvas canvas(64, 64, kColumns);
    const auto light = [](double x, double) { return mix(0xFFFFFF, 0x909090, int(std::abs(x - 11) * 10), 150); };
    canvas.paint(box(3, 27, 26, 63, 8), light);
    canvas.paint(circle(14.5, 15, 13), light);
    const double x = 53 / kColumns, y = 33;
    canvas.paint(ring(oval(x, y, 11 / kColumns, 11), oval(x, y, 8 / kColumns, 9)), 0xFFFFFF);
    return canvas.picture();
}

// Around what one aims at. It turns, and the game gives it a colour.
Picture aim() {
    Canvas canvas(32, 32);
    constexpr u32 kGrey = 0xA0A0A0;
    canvas.paint(ring(oval(8, 16, 7, 14), oval(8, 16, 6, 12)), kGrey);
    for (const Shape& tick : {box(7, 2, 9, 8), box(7, 24, 9, 30), box(1, 14, 4, 18), box(12, 14, 15, 18)})
        canvas.paint(tick, kGrey);
    return canvas.picture();
}

// A flag in each side's colour, for what a battle is about.
Picture flag() {
    Canvas canvas(32, 32);
    canvas.paint(box(2, 2, 4, 20), 0xD8D8D8);  // several stand in a column, each by itself
    canvas.paint(convex({{4, 3}, {14, 8}, {4, 13}}),
                 [](double x, double) { return mix(0xFFFFFF, 0xA0A0A0, int(x), 15); });
    Picture picture = canvas.picture();
    const std::vector<u32> greys = picture.palettes[0];
    picture.palettes.clear();
    for (const u32 side : kSideColours) {
        std::vector<u32> colours = {kClear};
        for (std::size_t i = 1; i < greys.size(); ++i) colours.push_back(mix(0, side, int(greys[i] & 255), 255));
        picture.palettes.push_back(std::move(colours));
    }
    return picture;
}

// --- Banners ------------------------------------------------------------------------------------------------

Picture banner(std::string_view first, std::string_view second, u32 top, u32 bottom) {
    Canvas canvas(128, 64);
    const int height = second.empty() ? 34 : 20;
    const LetterPen pen{.height = height, .stroke = height / 6.0};
    canvas.write_centred(first, pen, 32, second.empty() ? 13 : 10, top, bottom);
    canvas.write_centred(second, pen, 32, 37, top, bottom);
    return canvas.picture();
}

}  // namespace

void add_display(GameFiles& files) {
    const auto add = [&](const char* name, const FileBytes& tim) { add_member(files, kBattlePictures, {name, tim}); };
    add("HUD.TIM", icons().tim(896, 256));
    add("MEMBER.TIM", member().tim(960, 320));
    add("FLAG.TIM", flag().tim());
    add("AIM.TIM", aim().tim());

    constexpr u32 kLight = 0xFFF6D8, kGold = 0xF0A848, kPale = 0xE0E8FF, kBlue = 0x6080C0;
    add("READY.TIM", banner("GET", "SET", kLight, kGold).tim());
    add("GO.TIM", banner("GO!", "", kLight, kGold).tim());
    add("WON.TIM", banner("YOU", "WIN!", kLight, kGold).tim());
    add("TIE.TIM", banner("A", "TIE!", kLight, kGold).tim());
    add("LOST.TIM", banner("TOO", "BAD", kPale, kBlue).tim());
    add("LATE.TIM", banner("TOO", "LATE", kPale, kBlue).tim());
    add("DEMO.TIM", banner("A", "DEMO", kLight, kGold).tim());
}
