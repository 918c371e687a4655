// The films, by the player's numbers: 0 and 10 follow the first picture, 1 opens the game, those behind it tell of the
// journey's places, 9 of its end.
#include "movies/player.h"

#include "game_disc/data.h"

namespace {

constexpr u32 kMovies = 11;

void lay_movies() {
    constexpr Text kNone{0x800C1D64};
    disc_text(kNone, "\\NONE;1");
    for (u32 number = 0; number < kMovies; ++number) movies[number].path = kNone;
}

const DiscData data(kMplr, {lay_movies});

}  // namespace
