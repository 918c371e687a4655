// What the menus offer, and the pictures that fill the screen between them.
#include "game_disc/files/drawers.h"
#include "game_disc/files/files.h"
#include "game_disc/files/garden.h"
#include "game_disc/files/journey/journey.h"
#include "game_disc/files/journey/paintings.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/record.h"
#include "game_disc/files/sides.h"
#include "menus/battles.h"
#include "sys/match_settings.h"

namespace {

// --- Battles ------------------------------------------------------------------------------------------------

struct Battle {
    u16 map;
    u8 teams, type;
    u16 script;
};

// In the order of their maps. The first mission is also what plays when nobody does.
std::vector<Battle> all_battles() {
    std::vector<Battle> battles = {{kGarden, 4, kMatchDeathmatch, kLastOneWins},
                                   {kGarden, 4, kMatchDomination, kKeepersWin},
                                   {kTeaForSix, 4, kMatchDeathmatch, kLastOneWinsAtTea},
                                   {kTeaForSix, 4, kMatchDomination, kKeepersWinAtTea},
                                   {kTeaForSix, 4, kMatchBombs, kPotatoWinsAtTea},
                                   {kWideLawn, 4, kMatchDeathmatch, kLastOneWinsOnLawn},
                                   {kWideLawn, 4, kMatchDomination, kKeepersWinOnLawn},
                                   {kWinterGarden, 4, kMatchDeathmatch, kLastOneWinsInWinter},
                                   {kWinterGarden, 4, kMatchDomination, kKeepersWinInWinter}};
    u16 script = kFirstMissionScript;
    for (const Mission& mission : kMissions) battles.push_back({mission.level, 4, kMatchStory, script++});
    battles.push_back({kLessons, 1, kMatchTraining, script});
    std::ranges::stable_sort(battles, {}, &Battle::map);
    return battles;
}

FileBytes table_of_battles() {
    const std::vector<Battle> battles = all_battles();
    FileBytes file;
    put_words(file, {kAllLevels << 16});
    u16 next = 1 + kAllLevels;
    for (u16 map = 0; map < kAllLevels; ++map)
        put_record<MapTableEntry>(file, [&](MapTableEntry& entry) {
            entry.first_battle = next;
            entry.battle_count = u16(std::ranges::count(battles, map, &Battle::map));
            next += entry.battle_count;
        });
    for (const Battle& battle : battles)
        put_record<BattleRecord>(file, [&](BattleRecord& record) {
            record.teams = battle.teams;
            record.type = battle.type;
            record.script = battle.script;
        });
    return file;
}

// For each choice of toys the pictures beside the board: a small and a large toy in each line, 0 is none.
FileBytes toys() {
    constexpr u16 kVehicleLine = 3, kSquadLine = 4, kLines = 6;
    std::vector<PackageFile> lists;
    for (u32 number = 0; number < kAllDrawers; ++number) {
        FileBytes list;
        put_words(list, {0});
        for (u16 line = 0; line < kLines; ++line) {
            u32 picture = kFirstToyPicture + line;
            if (line == kVehicleLine && drawer(number).vehicle == kEntryBalloon) picture = kPictureOfBalloon;
            if (line == kSquadLine) picture = kPictureOfSquad + u32(drawer(number).squad);
            builder_put(list, u16(picture)), builder_put(list, u16(0));
        }
        lists.push_back({"TOYS", list});
    }
    return bind_write(lists);
}

// --- Pictures that fill the screen --------------------------------------------------------------------------

constexpr int kWidth = 640, kHeight = 480;

// The loading bar runs over x 208 to 432, y 432 to 448.
void paint_bar(Canvas& canvas) { paint_board(canvas, box(196, 422, 444, 458, 8), 0x2C1A12, 0x6A4428); }

// What is seen while a battle loads: who fights, and where.
FileBytes battle(Canvas place, const char* name, const char* line) {
    paint_people(place);
    place.darken(190);
    paint_bar(place);
    place.write_centred(name, {.height = 40, .stroke = 7, .gap = 8}, kWidth / 2, 60, 0xFFF4C8, 0xE89030);
    place.write_centred(line, kSubtitlePen, kWidth / 2, 124, 0xFFF4DC, 0xE8C89C);
    return place.tim16();
}

// On the garden table, from behind the people to before them.
void paint_grass(Canvas& canvas) {
    constexpr double kBack = 356;
    canvas.paint(convex({{70, kBack}, {570, kBack}, {690, kHeight + 2}, {-50, kHeight + 2}}), [](double x, double y) {
        const int blades = cloud(int(x * 2), int(y), 16, 256, 31) + cloud(int(x * 4), int(y / 2), 8, 256, 32) / 2;
        return mix(0x1C4418, 0x74B040, blades, 420);
    });
}

// The same in winter.
void paint_winter(Canvas& canvas) {
    const double width = canvas.width;
    canvas.paint(convex({{-2, 300}, {width + 2, 300}, {width + 2, kHeight + 2.0}, {-2, kHeight + 2.0}}),
                 [](double x, double y) {
                     return mix(0x5C78B0, 0xF4F8FF, cloud(int(x), int(2 * y), 64, 1024, 33) + int(y) / 3, 400);
                 });
    canvas.paint(oval(width / 2, 352, 210, 34), [](double x, double y) {  // the pond
        return (int(x) + 2 * int(y)) % 47 < 2 ? 0xFFFFFF : mix(0x3C84B4, 0xC0F0FF, int(y) - 318, 90);
    });
    const auto fir = [&](double x, double y, double size) {
        canvas.paint(box(x - size * 0.06, y - size * 0.2, x + size * 0.06, y), 0x4A2E1A);
        for (const double top : {0.45, 0.7, 1.0}) {
            const double half = size * (1.35 - top) * 0.42, foot = y - size * (top - 0.33);
            canvas.paint(convex({{x, y - size * top}, {x + half, foot}, {x - half, foot}}), 0x1C4838);
            canvas.paint(
                convex(
                    {{x, y - size * top}, {x + half * 0.6, foot - size * 0.13}, {x - half * 0.6, foot - size * 0.13}}),
                0xF4F8FF);
        }
    };
    for (const auto& [x, y, size] : {std::array{40.0, 330.0, 150.0}, {110, 316, 110}, {540, 318, 120}, {606, 340, 170}})
        fir(x, y, size);
    constexpr double kMan = 96, kFoot = 436;  // of snow
    for (const auto& [up, radius] : {Spot{28, 36}, {80, 27}, {119, 19}})
        canvas.paint(circle(kMan, kFoot - up, radius),
                     [=](double x, double) { return mix(0xFFFFFF, 0x7890C8, int(x - kMan) + 30, 70); });
    canvas.paint(box(kMan - 20, kFoot - 106, kMan + 20, kFoot - 98, 3), 0xC83030);
    canvas.paint(box(kMan - 14, kFoot - 162, kMan + 14, kFoot - 134), 0x201820);
    canvas.paint(box(kMan - 22, kFoot - 137, kMan + 22, kFoot - 132, 2), 0x201820);
    for (const double x : {-7.0, 7.0}) canvas.paint(circle(kMan + x, kFoot - 123, 2.4), 0x201820);
    for (const double up : {70.0, 86.0}) canvas.paint(circle(kMan, kFoot - up, 2.6), 0x201820);
    canvas.paint(convex({{kMan, kFoot - 119}, {kMan + 22, kFoot - 114}, {kMan, kFoot - 112}}), 0xF07820);
    for (int i = 0; i < 220; ++i)
        canvas.paint(circle(grain(i, 1, 34) * 2.52, grain(i, 2, 34) * 1.9, 0.8 + grain(i, 3, 34) / 170.0), 0xFFFFFF);
}

// Somebody who waits, in the middle of the loading screen.
FileBytes waiting(u32 coat) {
    constexpr int kSide = 160;
    Canvas canvas(kSide, kSide, 1);
    paint_board(canvas, box(-1, -1, kSide + 1, kSide + 1));
    canvas.paint(box(8, 8, kSide - 8, kSide - 8, 6),
                 [](double, double y) { return mix(0x141A3C, 0x6A3A5C, int(y), kSide); });
    canvas.paint(box(8, 130, kSide - 8, kSide - 8, 4), 0x8A5832);
    canvas.light(44, 50, 80, 0x804818);
    paint_lantern(canvas, 44, 50, 20);
    paint_peg(canvas, 94, 142, 108, coat);
    return canvas.tim16((kWidth - kSide) / 2, 210);
}

}  // namespace

void add_menus(GameFiles& files) {
    files[2] = table_of_battles();
    files[392] = toys();

    Canvas loading(kWidth, kHeight, 1);
    paint_garden(loading);
    Canvas title = loading;
    paint_people(title);
    write_title(title);
    write_subtitle(title);
    for (const u32 picture : {317, 765, 766}) files[picture] = title.tim16();

    files[314] = files[kPictureOfGarden] = battle(loading, "LANTERN GARDEN", "Knock them over, or keep the beacons");
    Canvas kitchen(kWidth, kHeight, 1);
    paint_kitchen(kitchen);
    files[kPictureOfTea] = battle(std::move(kitchen), "TEA FOR SIX", "The cloth is clean, but not for long");
    Canvas lawn = loading;
    paint_grass(lawn);
    files[kPictureOfLawn] = battle(std::move(lawn), "WIDE LAWN", "It is far to the neighbours");
    Canvas winter = loading;
    paint_winter(winter);
    files[kPictureOfWinter] = battle(std::move(winter), "WINTER GARDEN", "Three snowballs in a row, and you are ice");

    loading.darken(150);
    write_title(loading);
    write_subtitle(loading);
    paint_bar(loading);
    files[316] = loading.tim16();
    constexpr u32 kFirstWaiting = 318, kAllWaiting = 16;
    for (u32 i = 0; i < kAllWaiting; ++i) files[kFirstWaiting + i] = waiting(kSideColours[i % 9]);
}
