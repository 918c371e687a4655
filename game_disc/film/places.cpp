// The films that lead to the journey's places: the kitchen shelf and the lamp.
#include "game_disc/film/score.h"
#include "game_disc/film/stage.h"
#include "game_disc/files/garden.h"
#include "game_disc/files/journey/paintings.h"
#include "tools/sound/waves.h"

#include <algorithm>

namespace {

// --- The kitchen shelf -----------------------------------------------------------------------------------------------

constexpr int kThiefLands = 24, kThiefGoesOn = 34, kGuardComes = 50, kShelfStandsStill = 66;
constexpr FilmView kShelfViews[] = {
    {0, 0, 110, 340}, {12, 0, 110, 340}, {36, 120, 150, 420}, {50, 120, 150, 420}, {66, 0, 0, 640}};
constexpr Spot kTeapot = {440, 420};
constexpr double kTeapotSize = 150, kSugar = 17;

class Shelf {
public:
    Shelf() {
        paint_kitchen(kitchen_);
        paint_teapot(teapot_, kTeapot.x, kTeapot.y, kTeapotSize);
        for (const Spot cube : {Spot{330, 436}, {302, 444}, {316, 428}}) paint_sugar(kitchen_, cube.x, cube.y);
        paint_sugar(sugar_, 316, 411);
    }
    MdecEncoder::Pixels frame(int number) const;

private:
    Canvas kitchen_{kStageWidth, kStageHeight, 1}, teapot_ = kitchen_, sugar_ = kitchen_;
    FilmPeg thief_{180, 440, 118, kSideColours[0]}, guard_{452, 408, 118, kSideColours[1]};

    static void paint_sugar(Canvas& canvas, double x, double y) { paint_block(canvas, x, y, kSugar, 0xFFFFFF); }
    static void paint_steam(Canvas&, int number);
};

// Out of the spout, which is to the right
void Shelf::paint_steam(Canvas& stage, int number) {
    constexpr int kPace = 5, kLasts = 30;
    for (int age = number % kPace; age < kLasts; age += kPace) {
        const double part = age / double(kLasts), size = 5 + 15 * part;
        const double x = kTeapot.x + kTeapotSize * 0.76 + 18 * part + 6 * tone((age + number / kPace % 3) / 16.0);
        stage.light(x, kTeapot.y - kTeapotSize * 0.8 - 90 * part, size * 1.6, mix(0x585868, 0, age, kLasts));
    }
}

MdecEncoder::Pixels Shelf::frame(int number) const {
    number = std::min(number, kShelfStandsStill);
    Canvas stage = kitchen_;

    constexpr int kRise = 3;  // he is as high as the teapot, and hides behind it
    const int seen = std::clamp(number - kGuardComes, 0, kRise);
    guard_.show(stage, landed({guard_.foot, 0, 66.0 * seen / kRise}, number - kGuardComes - kRise));
    stage.lay(teapot_, box(kTeapot.x - 130, kTeapot.y - 150, kTeapot.x + 130, kTeapot.y + 2), {kTeapot});
    paint_steam(stage, number);

    // Sugar flies up where somebody is frightened.
    const int fright = number - kGuardComes - 2;
    const double up = fright >= 0 && fright < 2 * kJump ? jump(fright / (2.0 * kJump), 70) : 0;
    stage.lay(sugar_, box(295, 370, 337, 413), {{316, 411}, 0, up, up / 140});

    const int goes_on = number - kThiefGoesOn;
    Placing thief = jumps_in(thief_.foot, number - kThiefLands, true);
    if (goes_on >= 0) {
        thief = {thief_.foot, 64 * std::min(goes_on / double(kJump), 1.0)};
        if (goes_on < kJump) thief.up = jump(goes_on / double(kJump), 30);
        thief = landed(thief, goes_on - kJump);
    }
    if (fright >= 0 && fright < kJump) thief.up = jump(fright / double(kJump), 80), thief.turn = -0.03 * fright;
    thief_.show(stage, fright >= kJump ? landed(thief, fright - kJump) : thief);
    return film_pixels(stage, film_view(kShelfViews, number));
}

DiscBuilder::Samples shelf_sound(int frames) {
    FilmScore score(frames);
    score.play(FilmScore::kHarp, 0, "3.7.a.f.", 2);
    score.play(FilmScore::kPegs, kThiefLands - 2 * kJump, "fhj", kJump);
    score.play(FilmScore::kBass, kThiefLands, "3", 1);
    score.play(FilmScore::kPegs, kThiefGoesOn + kJump, "k", 1);
    score.strike(kGuardComes, 9, 900, 160, 0.12, 0.7);
    score.play(FilmScore::kPegs, kGuardComes + 2, "oqomkj", 2);
    score.play(FilmScore::kBox, kShelfStandsStill - 4, "fjm", 2);
    score.play(FilmScore::kBass, kShelfStandsStill - 4, "8", 1);
    return score.samples();
}

// --- The lamp --------------------------------------------------------------------------------------------------------

constexpr int kLampGoesOn = 18, kAllComeCloser = 38, kLampStandsStill = 68;
constexpr FilmView kLampViews[] = {{0, 120, 180, 400}, {26, 120, 180, 400}, {46, 0, 0, 640}};

class Lamp {
public:
    Lamp() { paint_card_table(table_); }
    MdecEncoder::Pixels frame(int number) const;

private:
    Canvas table_{kStageWidth, kStageHeight, 1};
    std::vector<FilmPeg> people_{{200, 400, 96, kSideColours[0]},
                                 {440, 404, 98, kSideColours[3], kBellowsLook},
                                 {250, 440, 112, kSideColours[2], kMagpieLook},
                                 {396, 446, 114, kSideColours[8]}};
};

MdecEncoder::Pixels Lamp::frame(int number) const {
    number = std::min(number, kLampStandsStill);
    Canvas stage = table_;
    const int lit = number - kLampGoesOn;
    for (std::size_t i = 0; const FilmPeg& peg : people_) {
        const bool is_left = peg.foot.x < kStageWidth / 2;
        Placing pose{peg.foot};
        if (lit >= 0 && lit < kJump) pose.up = jump(lit / double(kJump), 34);  // what a fright
        const int closer = number - kAllComeCloser - 4 * int(i++);
        if (closer >= 0) {
            const double part = std::min(closer / double(kJump), 1.0);
            pose.right = (is_left ? 26 : -26) * part;
            pose.up = part < 1 ? jump(part, 26) : 0;
        }
        peg.show(stage, landed(landed(pose, lit - kJump), closer - kJump));
    }
    // It flickers before it burns. Until then one sees nothing but eyes.
    constexpr int kFlicker[] = {200, 60, 30, 220, 120};
    if (lit < int(std::size(kFlicker))) stage.darken(lit < 0 ? 26 : kFlicker[lit]);
    if (lit < 0)
        for (int i = 0; const FilmPeg& peg : people_) {
            const int blink = (number + 7 * i++) % 16;
            if (number < 3 * i || blink < 2) continue;
            for (const double side : {-0.03, 0.19})
                stage.paint(oval(peg.foot.x + side * peg.height, peg.foot.y - 0.64 * peg.height, 2.6, 3.6), 0xF4F0D8);
        }
    return film_pixels(stage, film_view(kLampViews, number));
}

DiscBuilder::Samples lamp_sound(int frames) {
    FilmScore score(frames);
    for (const int eyes : {3, 6, 9, 12}) score.strike(eyes, 30, 1500, 1300, 0, 0.15);
    score.strike(kLampGoesOn, 50, 1800, 900, 0.3, 0.5);
    score.play(FilmScore::kHarp, kLampGoesOn + 2, "0357ac", 2);
    score.play(FilmScore::kPegs, kLampGoesOn + kJump, "q", 1);
    score.play(FilmScore::kPegs, kAllComeCloser + kJump, "fhjm", 4);
    score.play(FilmScore::kDrums, kAllComeCloser + kJump, "kkkk", 4);
    score.play(FilmScore::kBass, kAllComeCloser + kJump, "0a83", 4);
    score.play(FilmScore::kBox, kLampStandsStill - 6, "cfj", 2);
    score.play(FilmScore::kBass, kLampStandsStill - 6, "0", 1);
    return score.samples();
}

}  // namespace

Film shelf_film(int frames) { return told_by<Shelf>(shelf_sound(frames)); }
Film lamp_film(int frames) { return told_by<Lamp>(lamp_sound(frames)); }
