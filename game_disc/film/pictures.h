// What is seen in the film: night falls, the lanterns go on, the pegs come and try a popgun.
#pragma once
#include "game_disc/files/canvas.h"
#include "tools/movies/mdec_encoder.h"

constexpr int kFilmWidth = 320, kFilmHeight = 240;
constexpr int kShownLines = 226;  // the player begins so far down the screen that it has no room for more
constexpr int kFilmFrames = 150;

// When something is heard as well, in frames
enum FilmMoment : int {
    kLampGoesOut = 10,
    kLanternsGoOn = 18,
    kPegsLand = 54,
    kPopgunFires = 90,
    kCorkHits = 92,
    kLettersLand = 108,
    kPegsCheer = 128,
    kFilmStandsStill = 132  // and is the first picture that the game shows
};
constexpr int kLanternPace = 4, kPegPace = 6, kLetterPace = 2;

struct FilmView {
    int frame;  // when the camera has it
    double x, y, width;
};

class FilmSet {
public:
    FilmSet();
    MdecEncoder::Pixels frame(int number) const;

private:
    Canvas day_, night_;  // with the lanterns lit, and without
    Canvas end_, title_, popgun_;
    std::vector<Canvas> people_;
    std::vector<Shape> letters_;  // where they are in the title

    void add_night(Canvas&, const FilmView&, int number) const;
    void add_people(Canvas&, int number) const;
    void add_title(Canvas&, int number) const;
};
