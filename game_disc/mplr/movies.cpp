// The films, by the player's numbers: 0 and 10 follow the first picture, 1 opens the game, those behind it tell of the
// journey's places, 9 of its end.
#include "movies/player.h"

#include "game_disc/data.h"
#include "game_disc/film/film.h"

namespace {

void lay_movies() {
    constexpr u32 kMovies = 11;
    constexpr Text kFirstFilm{0x800C1D53};  // the player is known by a part of this film's name
    Text name = kFirstFilm;
    const auto lay_name = [&](const std::string& file) {
        const Text path = name;
        disc_text(path, "\\" + file + ";1");
        name = name + (file.size() + 4);
        return path;
    };
    for (const FilmOfDisc& film : kFilms) {
        MovieEntry& movie = movies[film.number];
        movie.path = lay_name(film.file);
        movie.depth = 1;
        movie.screen_width = movie.width = kFilmWidth;
        movie.height = kFilmHeight;
        movie.last_frame = s16(film.frames - 1);  // another one has to follow
        movie.volume = 56;                        // somewhat louder than the menus
    }
    const Text none = lay_name("NONE");
    for (u32 number = 0; number < kMovies; ++number)
        if (!movies[number].path) movies[number].path = none;
}

const DiscData data(kMplr, {lay_movies});

}  // namespace
