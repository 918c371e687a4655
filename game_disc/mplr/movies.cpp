// The films, by the player's numbers: 0 and 10 follow the first picture, 1 opens the game, those behind it tell of the
// journey's places, 9 of its end.
#include "movies/player.h"

#include "game_disc/data.h"
#include "game_disc/film/pictures.h"

namespace {

void lay_movies() {
    constexpr u32 kMovies = 11, kOpening = 1;
    constexpr Text kFilm{0x800C1D53}, kNone{0x800C1D64};  // the player is known by a part of the film's name
    disc_text(kFilm, "\\PEGWICK.STR;1");
    disc_text(kNone, "\\NONE;1");
    for (u32 number = 0; number < kMovies; ++number) movies[number].path = kNone;
    MovieEntry& opening = movies[kOpening];
    opening.path = kFilm;
    opening.depth = 1;
    opening.screen_width = opening.width = kFilmWidth;
    opening.height = kFilmHeight;
    opening.last_frame = kFilmFrames - 1;  // another one has to follow
    opening.volume = 56;                   // somewhat louder than the menus
}

const DiscData data(kMplr, {lay_movies});

}  // namespace
