// The films: one opens the game, the others tell of the journey's places and of its end. Each is made by a function of
// its own and told by its frames; the last frames stand still.
#pragma once
#include "tools/disc/disc_builder.h"
#include "tools/movies/mdec_encoder.h"

#include <functional>

constexpr int kFilmWidth = 320, kFilmHeight = 240, kFilmRate = 15;

struct Film {
    std::function<MdecEncoder::Pixels(int frame)> picture;
    DiscBuilder::Samples sound;
};
Film opening_film(int frames);  // night falls, the lanterns go on, the pegs come and try a popgun
Film shelf_film(int frames);    // somebody looks for sugar behind a teapot
Film lamp_film(int frames);     // the light goes on, and everybody is there
Film last_film(int frames);     // a crown finds a head, and the lanterns go out

struct FilmOfDisc {
    u32 number;  // by which the game asks for it
    const char* file;
    int frames;
    Film (*make)(int frames);
};
inline constexpr FilmOfDisc kFilms[] = {{1, "PEGWICK.STR", 150, opening_film},
                                        {2, "SHELF.STR", 78, shelf_film},
                                        {8, "LAMP.STR", 78, lamp_film},
                                        {9, "CROWN.STR", 105, last_film}};

void add_films(DiscBuilder&);

// What the executable reads films with. It takes a moment to pack: tests that show none do without.
void lay_movie_codes();
