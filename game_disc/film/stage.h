// What films have in common: a camera that looks at paintings of 640 x 480, and wooden people who jump about in them.
#pragma once
#include "game_disc/files/canvas.h"
#include "game_disc/film/film.h"
#include "game_disc/files/looks/looks.h"

#include <memory>
#include <span>
#include <utility>

constexpr int kStageWidth = 640, kStageHeight = 480;

double smooth(double part);  // from 0 to 1, gently

struct FilmView {
    int frame;  // when the camera has it
    double x, y, width;

    double height() const;
};
FilmView film_view(std::span<const FilmView>, int frame);
MdecEncoder::Pixels film_pixels(const Canvas& stage, const FilmView&);

constexpr int kJump = 6;                  // frames that a jump takes
double jump(double part, double height);  // how high somebody is then
Placing landed(Placing, int age);         // who lands gives way, and comes up again
// Comes from the side in jumps of six frames, and has landed at the age of 0.
Placing jumps_in(Spot foot, int age, bool from_left);

class FilmPeg {
public:
    const Spot foot;
    const double height;

    FilmPeg(double x, double y, double height, u32 coat, const FigureLook& = kSprigLook);
    void show(Canvas& stage, const Placing&) const;

private:
    Canvas painted_;
};

// A film of such scenes: Told::frame(number) paints them.
template <class Told>
Film told_by(DiscBuilder::Samples sound) {
    return {[film = std::make_shared<const Told>()](int frame) { return film->frame(frame); }, std::move(sound)};
}
